import type { SqlRow } from '../../host/host';
import type { Connection } from './connection';
import { tables } from './schema';
import type { Statement } from './table';
import { isProtected } from './vault';

/** Stands in the header of a file that holds no readable secrets any more. */
const PROTECTED_FILE = 0x53414645;

/**
 * Older versions of the app wrote passwords and tokens as they are, and deleted ones stayed in the
 * file's unused places. The first opening encrypts those in use and writes the file anew without the
 * rest.
 */
export async function protectOldSecrets(connection: Connection): Promise<void> {
  const [header] = await connection.query<{ application_id: number }>('PRAGMA application_id');
  if (header!.application_id === PROTECTED_FILE) return;
  const statements = await Promise.all(
    tables.flatMap(({ name, protectedColumns }) =>
      protectedColumns.map((column) => protectColumn(connection, name, column.name)),
    ),
  );
  await connection.batch(statements.flat());
  await connection.run('VACUUM');
  await connection.run(`PRAGMA application_id = ${PROTECTED_FILE}`);
}

async function protectColumn(
  connection: Connection,
  table: string,
  column: string,
): Promise<Statement[]> {
  const rows = await connection.query<SqlRow & { stored: string }>(
    `SELECT rowid AS id, ${column} AS stored FROM ${table} WHERE ${column} <> ''`,
  );
  return rows
    .filter(({ stored }) => !isProtected(stored))
    .map(({ id, stored }) => ({
      sql: `UPDATE ${table} SET ${column} = ?1 WHERE rowid = ?2 AND ${column} = ?3`,
      params: [stored, id!, stored],
      protect: [0],
    }));
}
