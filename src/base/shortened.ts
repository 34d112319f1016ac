/** More than this nobody reads in a toast. */
const LONGEST_MESSAGE = 500;

/** Texts of servers can be of any length. */
export function shortened(text: string, longest = LONGEST_MESSAGE): string {
  return text.length > longest ? `${text.slice(0, longest)}...` : text;
}
