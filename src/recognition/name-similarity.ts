import { mapInSteps, type Steps } from '../base/steps';
import { commonPrefixLength, commonSuffixLength } from './common-text';
import { replaceAll } from './pattern-lists';

/** Numbering and tags, removed in this order; what is left is the title. */
const NOT_CORE = [
  /第\d+集/gi,
  /第\d+话/gi,
  /第\d+期/gi,
  /\d+集/gi,
  /\d+话/gi,
  /段\d+/gi,
  /段落\d+/gi,
  /[sS]\d+[eE]\d+/gi,
  /[eE][pP]?\d+/gi,
  /episode\.?\d+/gi,
  /\[\d+\]/g,
  /\.\d+\./g,
  /\.\d+$/g,
  /^\d+/g,
  /\b(19\d{2}|20\d{2})\b/g,
  /\d{3,4}[pP]/gi,
  /[hH][dD]/gi,
  /[wW][eE][bB][dD][lL]/gi,
  /[bB][lL][uU][rR][aA][yY]/gi,
  /[hH]\.?\d{3,4}/gi,
  /[xX]?\d{3,4}/gi,
  /[aA][aA][cC]/gi,
  /[dD][tT][sS]/gi,
  /[mM][kK][vV]/gi,
  /[mM][pP][4]/gi,
  /[aA][vV][iI]/gi,
];

const HEADS = [
  { pattern: /^([\u4e00-\u9fff]+)/, shortest: 2 },
  { pattern: /^(\w+(?:\s+\w+)*)/, shortest: 3 },
  { pattern: /^([^\d\s]+)/, shortest: 2 },
];

function extractCoreName(name: string): string {
  return replaceAll(name, NOT_CORE, '')
    .replace(/[-_.\s]+/g, ' ')
    .trim();
}

/** A text of at least two characters that all core names hold, or null. */
function findCommonText(cores: readonly string[]): string | null {
  const first = cores[0]!;
  const prefix = first.slice(0, commonPrefixLength(cores));
  if (prefix.length >= 2) return prefix;
  for (const { pattern, shortest } of HEADS) {
    const head = pattern.exec(first)?.[1] ?? '';
    if (head.length >= shortest && cores.every((core) => core.includes(head))) return head;
  }
  return null;
}

/** The Levenshtein distance. Equal ends cost nothing and are cut first: names share most of them. */
function levenshteinDistance(first: string, second: string): number {
  const start = commonPrefixLength([first, second]);
  const end = commonSuffixLength([first.slice(start), second.slice(start)]);
  const a = first.slice(start, first.length - end);
  const b = second.slice(start, second.length - end);
  const row: number[] = [];
  for (let j = 0; j <= b.length; j++) row.push(j);
  for (let i = 1; i <= a.length; i++) {
    let diagonal = row[0]!;
    row[0] = i;
    for (let j = 1; j <= b.length; j++) {
      const above = row[j]!;
      const substitution = diagonal + (a.charCodeAt(i - 1) === b.charCodeAt(j - 1) ? 0 : 1);
      row[j] = Math.min(substitution, above + 1, row[j - 1]! + 1);
      diagonal = above;
    }
  }
  return row[b.length]!;
}

/** 1 for equal texts, 0 for an empty one, else the share of the longer text that stays. */
export function calculateSimilarity(a: string, b: string): number {
  if (a === '' || b === '') return 0;
  if (a === b) return 1;
  return 1 - levenshteinDistance(a, b) / Math.max(a.length, b.length);
}

/** Whether the names are alike apart from their numbers. */
export function* areNamesAlike(names: readonly string[]): Steps<boolean> {
  if (names.length < 2) return false;
  const found = yield* mapInSteps(names, (name) => extractCoreName(name).toLowerCase().trim());
  const cores = found.filter((core) => core !== '');
  // Names that are nothing but numbers have nothing to tell them apart.
  if (cores.length === 0 || findCommonText(cores) !== null) return true;
  const distinct = [...new Set(cores)];
  const similarities = yield* mapInSteps(distinct, (core) => calculateSimilarity(core, cores[0]!));
  const alike = new Set(distinct.filter((_, i) => similarities[i]! > 0.7));
  return cores.filter((core) => alike.has(core)).length / cores.length >= 0.8;
}
