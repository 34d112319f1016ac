/**
 * No disk has longer names; a server may send any. The patterns here look at a text again and again,
 * so whatever comes from outside is cut first, and keeps its end, where the numbers are.
 */
const LONGEST_NAME = 255;
const LONGEST_PATH = 4096;

export function boundedName(name: string): string {
  return name.slice(-LONGEST_NAME);
}

export function boundedPath(path: string): string {
  return path.slice(-LONGEST_PATH);
}

/** How many characters all names share at their start. */
export function commonPrefixLength(names: readonly string[]): number {
  const first = names[0] ?? '';
  let length = first.length;
  for (const name of names) {
    let same = 0;
    while (same < length && name.charCodeAt(same) === first.charCodeAt(same)) same++;
    length = same;
  }
  return length;
}

/** How many characters all names share at their end. */
export function commonSuffixLength(names: readonly string[]): number {
  const first = names[0] ?? '';
  let length = first.length;
  for (const name of names) {
    let same = 0;
    while (
      same < length &&
      name.charCodeAt(name.length - 1 - same) === first.charCodeAt(first.length - 1 - same)
    ) {
      same++;
    }
    length = same;
  }
  return length;
}
