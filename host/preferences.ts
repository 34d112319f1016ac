/*
 * Opens the database in the server's data folder, prepares its statements once and answers the
 * calls `get`, `keys`, `set` and `remove` with them. Values are kept as JSON text, written by
 * `set` and parsed by `get`.
 */
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { notImplemented } from '../src/host/call-link';
import type { HostServer } from './service';

/**
 * Key-value settings. One small database instead of one large file: a change writes its own value
 * only, is on disk before it is answered, and starting reads nothing.
 */
export function servePreferences(server: HostServer): void {
  const database = new Database(join(server.dataFolder, 'preferences.db'));
  database.pragma('journal_mode = wal');
  database.pragma('synchronous = normal');
  database.exec(
    'create table if not exists preferences (key text primary key, value text not null) without rowid',
  );
  // `pluck` gives the bare column instead of a row object.
  const select = database.prepare('select value from preferences where key = ?').pluck();
  const insert = database.prepare('insert or replace into preferences values (?, ?)');
  const remove = database.prepare('delete from preferences where key = ?');
  // Compares the beginning itself rather than using `like`, where "%" and "_" in a prefix would
  // match other signs and case would not count.
  const keys = database
    .prepare('select key from preferences where substr(key, 1, length(@prefix)) = @prefix')
    .pluck();

  server.onClose(() => database.close());
  server.handle('host.preferences', (method, args) => {
    if (method === 'get') {
      const values: Record<string, unknown> = {};
      for (const key of (args as { keys: string[] }).keys) {
        // A key without a row is left out of the answer, not given as null.
        const text = select.get(key) as string | undefined;
        if (text !== undefined) values[key] = JSON.parse(text);
      }
      return values;
    }
    const { key, value, prefix } = args as { key: string; value: unknown; prefix: string };
    if (method === 'keys') return keys.all({ prefix });
    // Setting null or undefined deletes the row just as `remove` does: undefined has no JSON text,
    // and the column takes no null.
    if (method === 'remove') remove.run(key);
    else if (method !== 'set') throw notImplemented(method);
    else if (value === null || value === undefined) remove.run(key);
    else insert.run(key, JSON.stringify(value));
    return null;
  });
}
