import type { Connection } from '../connection';
import {
  refreshToken115Table,
  refreshToken123Table,
  refreshTokenAliyunTable,
  refreshTokenBaiduTable,
  refreshTokenGuangyaTable,
  tokenTable,
} from '../entities/token-entities';
import type { RowOf, Table } from '../table';

export const tokenDao = (connection: Connection) => singleRowDao(connection, tokenTable);
export const refreshToken115Dao = (connection: Connection) =>
  singleRowDao(connection, refreshToken115Table);
export const refreshToken123Dao = (connection: Connection) =>
  singleRowDao(connection, refreshToken123Table);
export const refreshTokenGuangyaDao = (connection: Connection) =>
  singleRowDao(connection, refreshTokenGuangyaTable);
export const refreshTokenAliyunDao = (connection: Connection) =>
  singleRowDao(connection, refreshTokenAliyunTable);
export const refreshTokenBaiduDao = (connection: Connection) =>
  singleRowDao(connection, refreshTokenBaiduTable);

/** Each login has a table of its own with one row at most. */
// biome-ignore lint/suspicious/noExplicitAny: a table of any columns
function singleRowDao<T extends Table<any>>(connection: Connection, table: T) {
  const deleteAll = `DELETE FROM ${table.name}`;
  return {
    getToken: () => connection.first(table, `SELECT * FROM ${table.name} LIMIT 1`),

    /** Both steps or neither: a failed save must not log the user out. */
    replaceToken: async (row: RowOf<T>) => {
      await connection.batch([{ sql: deleteAll }, table.insert(row)]);
    },

    deleteAll: async () => {
      await connection.run(deleteAll);
    },
  };
}
