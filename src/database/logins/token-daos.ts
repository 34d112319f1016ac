import type { Connection } from '../file/connection';
import type { RowOf, Table } from '../file/table';
import {
  refreshToken115Table,
  refreshToken123Table,
  refreshTokenAliyunTable,
  refreshTokenBaiduTable,
  refreshTokenGuangyaTable,
  tokenTable,
} from './token-entities';

export const tokenDao = (connection: Connection) => singleRowDao(connection, tokenTable);
export const refreshToken115Dao = (connection: Connection) =>
  driveTokenDao(connection, refreshToken115Table);
export const refreshToken123Dao = (connection: Connection) =>
  driveTokenDao(connection, refreshToken123Table);
export const refreshTokenGuangyaDao = (connection: Connection) =>
  driveTokenDao(connection, refreshTokenGuangyaTable);
export const refreshTokenAliyunDao = (connection: Connection) =>
  driveTokenDao(connection, refreshTokenAliyunTable);
export const refreshTokenBaiduDao = (connection: Connection) =>
  driveTokenDao(connection, refreshTokenBaiduTable);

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

type DriveTokenTable =
  | typeof refreshToken115Table
  | typeof refreshToken123Table
  | typeof refreshTokenGuangyaTable
  | typeof refreshTokenAliyunTable
  | typeof refreshTokenBaiduTable;

function driveTokenDao<T extends DriveTokenTable>(connection: Connection, table: T) {
  const time = table.columns.find(({ field }) => field === 'updateTime')!.name;
  return {
    ...singleRowDao(connection, table),

    /** Writes over this very login; one that was removed meanwhile stays removed. */
    renewToken: async (old: RowOf<T>, renewed: Partial<RowOf<T>>) => {
      const { sql, params = [], protect } = table.update({ ...old, ...renewed } as never);
      const isSame = `${time} = ?${params.length + 1}`;
      const given = [...params, old.updateTime as number];
      await connection.run({ sql: `${sql} AND ${isSame}`, params: given, protect });
    },
  };
}
