import { lastSegment } from './paths';

const LARGEST_NUMBER = 2n ** 63n - 1n;

function isDigitAt(text: string, index: number): boolean {
  const code = text.charCodeAt(index);
  return code >= 48 && code <= 57;
}

/** The end of the run of digits, or of other characters, that starts at `start`. */
function runEnd(text: string, start: number): number {
  const digits = isDigitAt(text, start);
  let end = start + 1;
  while (end < text.length && isDigitAt(text, end) === digits) end++;
  return end;
}

function compare<T extends string | number | bigint>(a: T, b: T): number {
  return a < b ? -1 : a > b ? 1 : 0;
}

/** A number beyond 64 bits counts as 0. */
function readBigNumber(digits: string): bigint {
  const value = BigInt(digits);
  return value > LARGEST_NUMBER ? 0n : value;
}

function compareNumbers(a: string, b: string): number {
  if (a.length <= 15 && b.length <= 15) return compare(Number(a), Number(b));
  return compare(readBigNumber(a), readBigNumber(b));
}

/** Natural order: Episode 2 before Episode 10. Leading zeros do not count. */
function naturalCompare(a: string, b: string): number {
  if (a === b) return 0;
  let atA = 0;
  let atB = 0;
  while (atA < a.length && atB < b.length) {
    const endA = runEnd(a, atA);
    const endB = runEnd(b, atB);
    const runA = a.slice(atA, endA);
    const runB = b.slice(atB, endB);
    const bothNumbers = isDigitAt(a, atA) && isDigitAt(b, atB);
    const order = bothNumbers ? compareNumbers(runA, runB) : compare(runA, runB);
    if (order !== 0) return order;
    atA = endA;
    atB = endB;
  }
  // One text is used up or both are: the one with runs left over comes last.
  return compare(atA < a.length ? 1 : 0, atB < b.length ? 1 : 0);
}

/** Natural order of the file names at the end of two paths; the folders do not count. */
function compareFilePaths(a: string, b: string): number {
  return naturalCompare(lastSegment(a), lastSegment(b));
}

export const FileSortingUtils = { naturalCompare, compareFilePaths };
