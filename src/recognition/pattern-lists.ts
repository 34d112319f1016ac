/** Questions to a list of patterns, tried in their order. */

type Patterns = readonly RegExp[];

/** The match of the first pattern that matches; the patterns must not be global. */
export function firstMatch(name: string, patterns: Patterns): RegExpExecArray | null {
  for (const pattern of patterns) {
    const match = pattern.exec(name);
    if (match) return match;
  }
  return null;
}

export function matchesAny(name: string, patterns: Patterns): boolean {
  return patterns.some((pattern) => pattern.test(name));
}

/** Replaces every match of each pattern in turn; the patterns must be global. */
export function replaceAll(name: string, patterns: Patterns, replacement: string): string {
  return patterns.reduce((text, pattern) => text.replace(pattern, replacement), name);
}

/** The first group of the first match that `read` turns into a number above 0, else 0. */
export function firstNumber(
  name: string,
  patterns: Patterns,
  read: (digits: string) => number,
): number {
  for (const pattern of patterns) {
    pattern.lastIndex = 0;
    for (let match = pattern.exec(name); match; match = pattern.exec(name)) {
      const value = read(match[1]!);
      if (value > 0) return value;
    }
  }
  return 0;
}
