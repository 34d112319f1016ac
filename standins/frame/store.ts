import { mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import Database from 'better-sqlite3';

export interface Stored<T> {
  key: string;
  version: number;
  value: T;
}

/** Which versions, and which slice of them. */
export interface Range {
  /** Only documents with a higher version. */
  after?: number;
  offset?: number;
  limit?: number;
  /** The last one written comes first. */
  isNewestFirst?: boolean;
}

/**
 * What the stand-ins remember over restarts: JSON documents, each of a kind, with an owner (a user,
 * say) and a key. Every write gives the document a new version, higher than any before it, and
 * lists are in the order of versions.
 */
export class Store {
  #database: Database.Database;
  #version: number;
  #statements = new Map<string, Database.Statement>();

  /** Without a file everything is forgotten at the end. */
  constructor(file?: string) {
    if (file) mkdirSync(dirname(file), { recursive: true });
    this.#database = new Database(file ?? ':memory:');
    this.#database.pragma('journal_mode = wal');
    this.#database.pragma('synchronous = off');
    this.#database.exec(`
      create table if not exists documents (
        kind text, owner text, key text, version integer, value text,
        primary key (kind, owner, key)
      ) without rowid;
      create index if not exists versions on documents (kind, owner, version);
      create table if not exists counter (id integer primary key, version integer);
      insert or ignore into counter values (1, 0);
    `);
    this.#version = (this.#sql('select version from counter').get() as { version: number }).version;
  }

  get<T>(kind: string, owner: string, key: string): T | undefined {
    const row = this.#sql(
      'select value from documents where kind = ? and owner = ? and key = ?',
    ).get(kind, owner, key) as { value: string } | undefined;
    return row && (JSON.parse(row.value) as T);
  }

  /** Writes a document and answers its version. */
  put(kind: string, owner: string, key: string, value: unknown): number {
    return this.putMany(kind, owner, [[key, value]]);
  }

  /** Writes many documents at once and answers the last version. */
  putMany(kind: string, owner: string, entries: Iterable<readonly [string, unknown]>): number {
    const write = this.#sql(
      `insert into documents values (?, ?, ?, ?, ?) on conflict do update
       set version = excluded.version, value = excluded.value`,
    );
    this.#database.transaction(() => {
      for (const [key, value] of entries) {
        write.run(kind, owner, key, ++this.#version, JSON.stringify(value));
      }
      // Kept apart from the documents: deleting the newest one must not hand out its version again.
      this.#sql('update counter set version = ?').run(this.#version);
    })();
    return this.#version;
  }

  /** A number that nothing else here has, for the id of a document to be put next. */
  nextNumber(): number {
    return ++this.#version;
  }

  list<T>(kind: string, owner: string, range: Range = {}): Stored<T>[] {
    const order = range.isNewestFirst ? 'desc' : 'asc';
    // The page is cut out of the index first: skipping whole documents would take long at the end.
    const rows = this.#sql(
      `select key, documents.version, value from (
         select key as found from documents indexed by versions
         where kind = ?1 and owner = ?2 and version > ?3 order by version ${order} limit ?4 offset ?5
       ) cross join documents on kind = ?1 and owner = ?2 and key = found
       order by documents.version ${order}`,
    ).all({
      1: kind,
      2: owner,
      3: range.after ?? 0,
      4: range.limit ?? -1,
      5: range.offset ?? 0,
    }) as Stored<string>[];
    return rows.map((row) => ({ ...row, value: JSON.parse(row.value) as T }));
  }

  count(kind: string, owner: string, after = 0): number {
    const row = this.#sql(
      'select count(*) as count from documents where kind = ? and owner = ? and version > ?',
    ).get(kind, owner, after) as { count: number };
    return row.count;
  }

  /** Removes one document, or all of this kind and owner when no key is given. */
  remove(kind: string, owner: string, key?: string): void {
    if (key === undefined) {
      this.#sql('delete from documents where kind = ? and owner = ?').run(kind, owner);
    } else {
      this.#sql('delete from documents where kind = ? and owner = ? and key = ?').run(
        kind,
        owner,
        key,
      );
    }
  }

  /** Removes the documents whose key is this path or lies below it. */
  removeBelow(kind: string, owner: string, path: string): void {
    // "0" is the character after "/": the range holds "a/b" but not "a b" or "ab".
    this.#sql(
      `delete from documents where kind = ? and owner = ?
       and (key = ? or key > ? || '/' and key < ? || '0')`,
    ).run(kind, owner, path, path, path);
  }

  /** Removes all kinds of documents whose name begins so. */
  removeKinds(beginning: string, owner: string): void {
    this.#sql('delete from documents where owner = ? and substr(kind, 1, ?) = ?').run(
      owner,
      beginning.length,
      beginning,
    );
  }

  removeOwner(owner: string): void {
    this.#sql('delete from documents where owner = ?').run(owner);
  }

  close(): void {
    this.#database.close();
  }

  #sql(text: string): Database.Statement {
    let statement = this.#statements.get(text);
    if (!statement) {
      statement = this.#database.prepare(text);
      this.#statements.set(text, statement);
    }
    return statement;
  }
}
