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
