import { mediaKey } from './title-key';

/**
 * Keeps the first row of each film or series, in order. Files without a match have no title in
 * common, so each of them stays.
 */
export function onePerTitle<T extends { mediaId: number | null; mediaType: string | null }>(
  rows: readonly T[],
): T[] {
  const seen = new Set<string>();
  return rows.filter((row) => {
    if (row.mediaId === null || row.mediaId <= 0) return true;
    const key = mediaKey(row);
    if (seen.has(key)) return false;
    seen.add(key);
    return true;
  });
}
