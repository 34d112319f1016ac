/*
 * Most patterns cannot match most names: a name without a Chinese character holds no '第3集'. A
 * quick pattern knows which characters its pattern cannot do without, and is asked only about
 * names that hold them. They are read from the pattern itself, so the answers stay the same.
 */

export type QuickPatterns = readonly { pattern: RegExp; needs: number }[];

const DIGIT = 1 << 26;
const NOT_ASCII = 1 << 27;
const DOT = 1 << 28;
const OPENING_SQUARE = 1 << 29;
const OPENING_ROUND = 1 << 30;
const CAPITAL_G = 1 << 31;

/**
 * One bit for each letter in either case, the digits, all that is not ASCII, and some marks. A
 * capital G has a second bit: sizes need it, and few names hold one.
 */
function bitOf(code: number): number {
  if (code > 127) return NOT_ASCII;
  if (code >= 48 && code <= 57) return DIGIT;
  const character = String.fromCharCode(code);
  if (character === '.') return DOT;
  if (character === '[') return OPENING_SQUARE;
  if (character === '(') return OPENING_ROUND;
  if (!/[a-z]/i.test(character)) return 0;
  return (1 << ((code | 32) - 97)) | (character === 'G' ? CAPITAL_G : 0);
}

const BITS = Int32Array.from({ length: 128 }, (_, code) => bitOf(code));

let latestName = '';
let latestCharacters = 0;

/** The bits of all characters of a name. One name meets several lists in a row. */
function charactersOf(name: string): number {
  if (name === latestName) return latestCharacters;
  let bits = 0;
  for (let i = 0; i < name.length; i++) {
    const code = name.charCodeAt(i);
    bits |= code > 127 ? NOT_ASCII : BITS[code]!;
  }
  latestName = name;
  latestCharacters = bits;
  return bits;
}

const ATOM = /\(\?<?[!=]|\((?:\?:)?|\)|\||\[(?:\\.|[^\]\\])*\]|\\u[\da-f]{4}|\\.|[\s\S]/gy;
const QUANTIFIER = /[?*+]|\{(\d+)(?:,\d*)?\}/y;

/** What every character of a class has in common: the letter of [sS], nothing for [-_]. */
function neededByClass(source: string): number {
  const members = source.slice(1, -1);
  if (/[\\^]|.-./.test(members)) return 0;
  return [...members].reduce((bits, member) => bits & bitOf(member.charCodeAt(0)), -1);
}

function neededByAtom(atom: string): number {
  if (atom.startsWith('[')) return neededByClass(atom);
  if (atom === '\\d') return DIGIT;
  if (/^\\\w/.test(atom) || atom === '.' || atom === '^' || atom === '$') return 0;
  return bitOf(atom.charCodeAt(atom.length - 1));
}

/** Reads a pattern up to the end of its group and tells what every way through it needs. */
function neededFrom(source: string, at: { index: number }): number {
  let alternatives = -1;
  let sequence = 0;
  while (at.index < source.length) {
    ATOM.lastIndex = at.index;
    const atom = ATOM.exec(source)![0];
    at.index += atom.length;
    if (atom === ')') break;
    if (atom === '|') {
      alternatives &= sequence;
      sequence = 0;
      continue;
    }
    let needs = atom.startsWith('(') ? neededFrom(source, at) : neededByAtom(atom);
    QUANTIFIER.lastIndex = at.index;
    const quantifier = QUANTIFIER.exec(source);
    at.index += quantifier?.[0].length ?? 0;
    const isOptional = /^[?*]|^\{0/.test(quantifier?.[0] ?? '');
    // What a lookaround asks for is not part of the match, and may be forbidden.
    if (isOptional || /^\(\?<?[!=]/.test(atom)) needs = 0;
    sequence |= needs;
  }
  return alternatives & sequence;
}

export function quickPatterns(patterns: readonly RegExp[]): QuickPatterns {
  return patterns.map((pattern) => {
    const needs = neededFrom(pattern.source, { index: 0 });
    return { pattern, needs: pattern.ignoreCase ? needs & ~CAPITAL_G : needs };
  });
}

/** The match of the first pattern that matches; the patterns must not be global. */
export function firstMatch(name: string, patterns: QuickPatterns): RegExpExecArray | null {
  const characters = charactersOf(name);
  for (const { pattern, needs } of patterns) {
    const match = (needs & characters) === needs ? pattern.exec(name) : null;
    if (match) return match;
  }
  return null;
}

export function matchesAny(name: string, patterns: QuickPatterns): boolean {
  const characters = charactersOf(name);
  for (const { pattern, needs } of patterns) {
    if ((needs & characters) === needs && pattern.test(name)) return true;
  }
  return false;
}

/** Replaces every match of each pattern in turn; the patterns must be global. */
export function replaceAll(name: string, patterns: QuickPatterns, replacement: string): string {
  const characters = charactersOf(name);
  let text = name;
  for (const { pattern, needs } of patterns) {
    if ((needs & characters) === needs) text = text.replace(pattern, replacement);
  }
  return text;
}

/** The first group of the first match that `read` turns into a number above 0, else 0. */
export function firstNumber(
  name: string,
  patterns: QuickPatterns,
  read: (digits: string) => number,
): number {
  const characters = charactersOf(name);
  for (const { pattern, needs } of patterns) {
    if ((needs & characters) !== needs) continue;
    pattern.lastIndex = 0;
    for (let match = pattern.exec(name); match; match = pattern.exec(name)) {
      const value = read(match[1]!);
      if (value > 0) return value;
    }
  }
  return 0;
}
