/*
 * Most patterns cannot match most names: a name without a Chinese character holds no '第3集'. A
 * quick pattern knows which characters its pattern cannot do without, and is asked only about
 * names that hold them. They are read from the pattern itself, so the answers stay the same.
 */

export type QuickPatterns = readonly QuickPattern[];

interface QuickPattern {
  pattern: RegExp;
  /** The bits that every match needs. */
  needs: number;
  /** A match needs all bits of one of these, too. */
  ways: readonly number[];
}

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

/** A pattern with more ways is sooner tried than looked through. */
const MOST_WAYS = 8;

/** Reads a pattern up to the end of its group and tells what each way through it needs. */
function waysFrom(source: string, at: { index: number }): number[] {
  const alternatives: number[] = [];
  let sequence = [0];
  while (at.index < source.length) {
    ATOM.lastIndex = at.index;
    const atom = ATOM.exec(source)![0];
    at.index += atom.length;
    if (atom === ')') break;
    if (atom === '|') {
      alternatives.push(...sequence);
      sequence = [0];
      continue;
    }
    let ways = atom.startsWith('(') ? waysFrom(source, at) : [neededByAtom(atom)];
    QUANTIFIER.lastIndex = at.index;
    const quantifier = QUANTIFIER.exec(source);
    at.index += quantifier?.[0].length ?? 0;
    const isOptional = /^[?*]|^\{0/.test(quantifier?.[0] ?? '');
    // What a lookaround asks for is not part of the match, and may be forbidden.
    if (isOptional || /^\(\?<?[!=]/.test(atom)) ways = [0];
    sequence = sequence.flatMap((before) => ways.map((way) => before | way));
    if (sequence.length > MOST_WAYS) sequence = [inAll(sequence)];
  }
  return [...alternatives, ...sequence];
}

function inAll(ways: readonly number[]): number {
  return ways.reduce((bits, way) => bits & way, -1);
}

export function quickPatterns(patterns: readonly RegExp[]): QuickPatterns {
  return patterns.map((pattern) => {
    const found = waysFrom(pattern.source, { index: 0 });
    const ways = pattern.ignoreCase ? found.map((way) => way & ~CAPITAL_G) : found;
    const needs = inAll(ways);
    return { pattern, needs, ways: ways.length > MOST_WAYS || ways.includes(needs) ? [] : ways };
  });
}

function canMatch({ needs, ways }: QuickPattern, characters: number): boolean {
  if ((needs & characters) !== needs) return false;
  for (const way of ways) if ((way & characters) === way) return true;
  return ways.length === 0;
}

/** The match of the first pattern that matches; the patterns must not be global. */
export function firstMatch(name: string, patterns: QuickPatterns): RegExpExecArray | null {
  const characters = charactersOf(name);
  for (const quick of patterns) {
    const match = canMatch(quick, characters) ? quick.pattern.exec(name) : null;
    if (match) return match;
  }
  return null;
}

export function matchesAny(name: string, patterns: QuickPatterns): boolean {
  const characters = charactersOf(name);
  for (const quick of patterns) {
    if (canMatch(quick, characters) && quick.pattern.test(name)) return true;
  }
  return false;
}

/** Replaces every match of each pattern in turn; the patterns must be global. */
export function replaceAll(name: string, patterns: QuickPatterns, replacement: string): string {
  let text = name;
  for (const quick of patterns) {
    if (canMatch(quick, charactersOf(text))) text = text.replace(quick.pattern, replacement);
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
  for (const quick of patterns) {
    if (!canMatch(quick, characters)) continue;
    const { pattern } = quick;
    pattern.lastIndex = 0;
    for (let match = pattern.exec(name); match; match = pattern.exec(name)) {
      const value = read(match[1]!);
      if (value > 0) return value;
    }
  }
  return 0;
}
