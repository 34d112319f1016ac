/*
 * Builds the data access objects of the connection tables. One generic factory supplies list,
 * lookup, delete and replacing insert for a table, and the exported functions bind it to a table
 * and a sort order. WebDAV wraps the result under its own names and swaps the replacing insert for
 * a strict one, plus an update.
 */
import type { Connection } from '../file/connection';
import type { RowOf, Table } from '../file/table';
import { embyConnectionTable } from './emby-connection-entity';
import { flybullConnectionTable } from './flybull-connection-entity';
import { jellyfinConnectionTable } from './jellyfin-connection-entity';
import { nfsConnectionTable } from './nfs-connection-entity';
import { smbConnectionTable } from './smb-connection-entity';
import { type WebDavConnection, webDavConnectionTable } from './web-dav-connection';

/**
 * Appended directly to the table name in the SELECT, hence the leading space.
 */
const newestFirst = ' ORDER BY createdAt DESC';

export const smbConnectionDao = (connection: Connection) =>
  connectionDao(connection, smbConnectionTable, newestFirst);
export const nfsConnectionDao = (connection: Connection) =>
  connectionDao(connection, nfsConnectionTable, newestFirst);
export const embyConnectionDao = (connection: Connection) =>
  connectionDao(connection, embyConnectionTable, newestFirst);
export const jellyfinConnectionDao = (connection: Connection) =>
  connectionDao(connection, jellyfinConnectionTable, newestFirst);
/**
 * Without an ORDER BY, SQLite promises no particular order for this list.
 */
export const flybullConnectionDao = (connection: Connection) =>
  connectionDao(connection, flybullConnectionTable, '');

/** Also used by the WebDAV client itself, which keeps its login token here. */
export type WebDavConnectionDao = ReturnType<typeof webDavConnectionDao>;

export function webDavConnectionDao(connection: Connection) {
  // The replacing insert in these rows is deliberately not passed on below.
  const rows = connectionDao(connection, webDavConnectionTable, newestFirst);
  return {
    getAllWebDavConnections: rows.getAllConnections,
    getWebDavConnection: rows.getConnectionById,
    deleteWebDavConnectionById: rows.deleteConnectionById,

    /** Fails when there is a row with this id. */
    insertWebDavConnection: async (row: WebDavConnection) =>
      (await connection.run(webDavConnectionTable.insert(row))).lastInsertRowid,

    // Lets a stored row change, which the strict insert above refuses to do.
    updateWebDavConnection: async (row: WebDavConnection) => {
      await connection.run(webDavConnectionTable.update(row));
    },
  };
}

// biome-ignore lint/suspicious/noExplicitAny: a table of any columns
function connectionDao<T extends Table<any>>(connection: Connection, table: T, order: string) {
  return {
    // Table name and order are spliced into the text because SQL parameters can only stand for
    // values. Both come from constants in the code; ids are bound as ?1.
    getAllConnections: () => connection.all(table, `SELECT * FROM ${table.name}${order}`),

    getConnectionById: (id: string) =>
      connection.first(table, `SELECT * FROM ${table.name} WHERE id = ?1`, [id]),

    // An id without a row deletes nothing and does not fail.
    deleteConnectionById: async (id: string) => {
      await connection.run(`DELETE FROM ${table.name} WHERE id = ?1`, [id]);
    },

    /** Takes the place of a row with the same id; answers SQLite's own id of the row. */
    insertConnection: async (row: RowOf<T>) =>
      (await connection.run(table.replace(row))).lastInsertRowid,
  };
}
