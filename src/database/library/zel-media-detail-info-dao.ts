/*
 * Keeps the probe's JSON answer for each media path. A row is stored and read by its path, but
 * removal empties the whole table. The JSON passes through as text, unparsed.
 */
import type { Connection } from '../file/connection';
import {
  type ZelMediaDetailInfoEntity,
  zelMediaDetailInfoTable,
} from './zel-media-detail-info-entity';

export function zelMediaDetailInfoDao(connection: Connection) {
  return {
    insert: async (row: ZelMediaDetailInfoEntity) => {
      await connection.run(zelMediaDetailInfoTable.save(row));
    },
    getByPath: (path: string) =>
      connection.first(
        zelMediaDetailInfoTable,
        'SELECT * FROM zel_media_detail_info WHERE path = ?1',
        [path],
      ),
    deleteAll: async () => {
      await connection.run('DELETE FROM zel_media_detail_info');
    },
  };
}
