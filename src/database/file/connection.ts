import {
  type DatabaseDoor,
  HostError,
  type Secrets,
  type SqlResult,
  type SqlRow,
  type SqlStatement,
  type SqlValue,
} from '../../host/host';
import type { RowOf, Statement, Table } from './table';
import { Vault } from './vault';

export const FILE_NAME = 'app_database.db';

// biome-ignore lint/suspicious/noExplicitAny: a table of any columns
type AnyTable = Table<any>;

/**
 * The open database as the data-access objects use it: rows come back as the app's own records, and
 * protected columns are encrypted and decrypted on the way.
 *
 * Statements reach the file in the order in which they were asked for, also behind one whose
 * parameters are still being encrypted: a read right after a save sees what was saved.
 */
export class Connection {
  readonly #door: DatabaseDoor;
  readonly #vault: Vault;
  /** Settles when the last statement that had to wait has been sent. */
  #waiting: Promise<unknown> | null = null;

  /** Without `secure_delete` the texts of deleted rows stay in the file. */
  #setup: readonly string[] = ['PRAGMA foreign_keys = ON', 'PRAGMA secure_delete = ON'];

  private constructor(door: DatabaseDoor, vault: Vault) {
    this.#door = door;
    this.#vault = vault;
  }

  static async open(host: { database: DatabaseDoor; secrets: Secrets }): Promise<Connection> {
    const connection = new Connection(host.database, new Vault(host.secrets));
    await connection.setUp([]);
    return connection;
  }

  during(session: AbortSignal): Connection {
    const connection = new Connection(untilAborted(this.#door, session), this.#vault);
    connection.#setup = this.#setup;
    return connection;
  }

  /** Runs statements that the connection needs from now on, such as those of a temporary table. */
  setUp(statements: readonly string[]): Promise<void> {
    this.#setup = [...this.#setup, ...statements];
    return this.#inTurn(null, () => this.#door.open(FILE_NAME, this.#setup));
  }

  /** Rows as the file has them. */
  query<T = SqlRow>(sql: string, params?: readonly SqlValue[]): Promise<T[]> {
    return this.#inTurn(null, () => this.#door.query<T>(sql, params));
  }

  /** Rows of one table; the statement selects all of its columns. */
  async all<T extends AnyTable>(
    table: T,
    sql: string,
    params?: readonly SqlValue[],
  ): Promise<RowOf<T>[]> {
    if (table.protectedColumns.length > 0) {
      const rows = await this.#reveal(table, await this.query(sql, params));
      return rows.map((row) => table.read(row) as RowOf<T>);
    }
    const read = (row: SqlRow) => table.read(row) as RowOf<T>;
    return this.#inTurn(null, () => this.#door.query(sql, params, read));
  }

  async first<T extends AnyTable>(
    table: T,
    sql: string,
    params?: readonly SqlValue[],
  ): Promise<RowOf<T> | null> {
    const rows = await this.all(table, sql, params);
    return rows[0] ?? null;
  }

  run(statement: string | Statement, params?: readonly SqlValue[]): Promise<SqlResult> {
    const asked: Statement = typeof statement === 'string' ? { sql: statement, params } : statement;
    if (!asked.protect) return this.#inTurn(null, () => this.#door.run(asked.sql, asked.params));
    const ready = this.#protect(asked);
    return this.#inTurn(ready, (safe) => this.#door.run(safe.sql, safe.params));
  }

  /** All statements in one transaction, or none of them. */
  batch(statements: readonly Statement[]): Promise<SqlResult[]> {
    if (statements.length === 0) return Promise.resolve([]);
    if (!statements.some((statement) => statement.protect)) {
      return this.#inTurn(null, () => this.#door.batch(statements));
    }
    const ready = Promise.all(statements.map((statement) => this.#protect(statement)));
    return this.#inTurn(ready, (safe) => this.#door.batch(safe));
  }

  #inTurn<P, T>(preparing: Promise<P>, send: (prepared: P) => Promise<T>): Promise<T>;
  #inTurn<T>(preparing: null, send: () => Promise<T>): Promise<T>;
  #inTurn<P, T>(preparing: Promise<P> | null, send: (prepared: P) => Promise<T>): Promise<T> {
    if (!preparing && !this.#waiting) return send(undefined as P);
    const before = this.#waiting;
    return new Promise<T>((resolve, reject) => {
      const sent = Promise.allSettled([preparing, before]).then(([prepared]) => {
        if (this.#waiting === sent) this.#waiting = null;
        if (prepared.status === 'rejected') reject(prepared.reason);
        else send(prepared.value as P).then(resolve, reject);
      });
      this.#waiting = sent;
    });
  }

  async #protect({ sql, params, protect }: Statement): Promise<SqlStatement> {
    const values = [...(params ?? [])];
    for (const index of protect ?? []) {
      const plain = values[index];
      if (typeof plain === 'string') values[index] = await this.#vault.protect(plain);
    }
    return { sql, params: values };
  }

  /** Leaves out rows whose required secrets cannot be read any more: they count as logged out. */
  async #reveal(table: AnyTable, rows: SqlRow[]): Promise<SqlRow[]> {
    const readable: SqlRow[] = [];
    for (const row of rows) {
      let complete = true;
      for (const { name, required } of table.protectedColumns) {
        const stored = row[name];
        if (typeof stored !== 'string') continue;
        row[name] = await this.#vault.reveal(stored);
        if (required && row[name] === null) complete = false;
      }
      if (complete) readable.push(row);
    }
    return readable;
  }
}

function untilAborted(door: DatabaseDoor, session: AbortSignal): DatabaseDoor {
  const check = () => {
    if (session.aborted) throw new HostError('cancelled', 'The session has ended');
  };
  return {
    async open(fileName, setup) {
      check();
      return door.open(fileName, setup);
    },
    async setAside(fileName) {
      check();
      return door.setAside(fileName);
    },
    async query(sql, params, read) {
      check();
      return door.query(sql, params, read);
    },
    async run(sql, params) {
      check();
      return door.run(sql, params);
    },
    async batch(statements) {
      check();
      return door.batch(statements);
    },
  };
}
