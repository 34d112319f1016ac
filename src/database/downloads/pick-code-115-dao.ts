/*
 * Keeps one row for each `file_id`, the table's key: saving is a replace, so a newer code takes
 * the place of the older one.
 */
import type { Connection } from '../file/connection';
import { type PickCode115Entity, pickCode115Table } from './pick-code-115-entity';

export function pickCode115Dao(connection: Connection) {
  return {
    insert: async (row: PickCode115Entity) => {
      await connection.run(pickCode115Table.replace(row));
    },

    getByFileId: (fileId: string) =>
      connection.first(pickCode115Table, 'SELECT * FROM pick_code_115 WHERE file_id = ?1', [
        fileId,
      ]),
  };
}
