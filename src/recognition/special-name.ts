const KEYWORDS = ['ova', 'oad', '特别篇', 'specials', 'sp'];
const SEPARATORS = new Set([' ', '.', ':', '{', '[', '【', '<', '《', ',']);

function isAsciiLetter(character: string): boolean {
  return /^[A-Za-z]$/.test(character);
}

/** Whether a keyword stands free in the name: 'Show SP01' is special, 'Spider' is not. */
export function isOvaOrSpecialName(name: string): boolean {
  // Few names hold any of the keywords; "specials" begins with "sp".
  if (!/ova|oad|sp|特别篇/i.test(name)) return false;
  const lower = name.toLowerCase();
  return KEYWORDS.some((keyword) => {
    let start = lower.indexOf(keyword);
    while (start >= 0) {
      const end = start + keyword.length;
      const startsFree = start === 0 || SEPARATORS.has(name.charAt(start - 1));
      if (startsFree && !isAsciiLetter(lower.charAt(end))) return true;
      start = lower.indexOf(keyword, end);
    }
    return false;
  });
}
