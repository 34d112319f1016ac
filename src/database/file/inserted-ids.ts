import type { SqlResult } from '../../host/host';

/** The ids of the rows that a batch of inserts stored; a left out row has none. */
export function insertedIds(results: readonly SqlResult[]): number[] {
  return results.filter(({ changes }) => changes > 0).map((result) => result.lastInsertRowid);
}
