import path from 'node:path';
import Database from 'better-sqlite3';

/** Rows in one answer: the page reads such a piece in about 20 ms, between two frames or so. */
const PIECE_ROWS = 2000;
const STATEMENTS_KEPT = 300;

type Value = string | number | null;
type Message =
  | { id: number; do: 'open'; file: string; setup?: string[] }
  | { id: number; do: 'query'; sql: string; params?: Value[] }
  | { id: number; do: 'run'; sql: string; params?: Value[] }
  | { id: number; do: 'batch'; sql: string[]; steps: [statement: number, params: Value[]][] };

/** A statement, or one that answers with a row's JSON text. */
interface Prepared {
  statement: Database.Statement<unknown[]>;
  answersJson: boolean;
  bind: (params: Value[]) => unknown[];
}

interface Failure extends Error {
  code?: string;
  /** Which one of a batch failed. */
  statement?: number;
}

/**
 * Answers the messages of the database socket (see `docs/host.md`), one after the other: each call
 * returns when its statement is done, so nothing can slip into a batch.
 */
export class DatabaseEngine {
  readonly #folder: string | null;
  #database: Database.Database | null = null;
  #file = '';
  readonly #prepared = new Map<string, Prepared>();

  /** Without a folder the database lives in memory. */
  constructor(folder: string | null) {
    this.#folder = folder;
  }

  handle(text: string, send: (answer: string) => void): void {
    const message = JSON.parse(text) as Message;
    try {
      if (message.do === 'open') {
        this.#open(message.file);
        for (const sql of message.setup ?? []) this.#run(sql);
        send(`{"id":${message.id}}`);
      } else if (message.do === 'query') {
        this.#query(message.id, message.sql, message.params, send);
      } else {
        const results =
          message.do === 'run'
            ? [this.#run(message.sql, message.params)]
            : this.#batch(message.sql, message.steps);
        send(JSON.stringify({ id: message.id, results }));
      }
    } catch (error) {
      const { code = 'error', message: reason, statement } = error as Failure;
      send(JSON.stringify({ id: message.id, error: { code, message: reason, statement } }));
    }
  }

  close(): void {
    this.#prepared.clear();
    this.#database?.close();
    this.#database = null;
  }

  #open(file: string): void {
    if (this.#database && this.#file === file) return;
    if (path.basename(file) !== file) throw new Error(`Not a file name: ${file}`);
    this.close();
    const database = new Database(this.#folder ? path.join(this.#folder, file) : ':memory:');
    // A plain journal keeps everything in the one file, which can then be copied or replaced as it
    // is; deleted rows leave no text behind in it.
    database.pragma('journal_mode = TRUNCATE');
    database.pragma('synchronous = FULL');
    database.pragma('secure_delete = ON');
    database.pragma('temp_store = MEMORY');
    database.pragma('cache_size = -64000');
    this.#database = database;
    this.#file = file;
  }

  #query(id: number, sql: string, params: Value[] = [], send: (answer: string) => void): void {
    const { statement, answersJson, bind } = this.#prepare(sql, true);
    let rows: string[] = [];
    for (const row of statement.iterate(...bind(params))) {
      if (rows.length === PIECE_ROWS) {
        send(`{"id":${id},"more":true,"rows":[${rows.join()}]}`);
        rows = [];
      }
      rows.push(answersJson ? (row as string) : JSON.stringify(row));
    }
    send(`{"id":${id},"rows":[${rows.join()}]}`);
  }

  #run(sql: string, params: Value[] = []): [changes: number, lastInsertRowid: number] {
    const { statement, bind } = this.#prepare(sql, false);
    const values = bind(params);
    if (statement.reader) return [statement.all(...values).length, 0];
    const { changes, lastInsertRowid } = statement.run(...values);
    if (/^\s*(create|alter|drop)\b/i.test(sql)) this.#prepared.clear();
    return [changes, Number(lastInsertRowid)];
  }

  #batch(sql: string[], steps: [number, Value[]][]): [number, number][] {
    const all = this.#connected().transaction(() =>
      steps.map(([statement, params], index) => {
        try {
          return this.#run(sql[statement] ?? '', params);
        } catch (error) {
          throw Object.assign(error as Failure, { statement: index });
        }
      }),
    );
    return all.exclusive();
  }

  #prepare(sql: string, json: boolean): Prepared {
    const key = json ? `json ${sql}` : sql;
    const known = this.#prepared.get(key);
    if (known) return known;
    const statement = this.#connected().prepare<unknown[]>(sql);
    const answersJson = json && /^\s*(select|with)\b/i.test(sql);
    const prepared = {
      statement: answersJson ? this.#asJson(sql, statement) : statement,
      answersJson,
      bind: /\?\d/.test(sql) ? byNumber : inOrder,
    };
    if (this.#prepared.size >= STATEMENTS_KEPT) this.#prepared.clear();
    this.#prepared.set(key, prepared);
    return prepared;
  }

  /** SQLite writes the JSON of a long list several times faster than we could from its values. */
  #asJson(sql: string, statement: Database.Statement<unknown[]>): Database.Statement<unknown[]> {
    const names = statement.columns().map((column) => column.name);
    const fields = names.map((name, index) => `'${name.replaceAll("'", "''")}', c${index}`);
    const columns = names.map((_, index) => `c${index}`);
    return this.#connected()
      .prepare<unknown[]>(
        `WITH answer(${columns.join()}) AS (${sql}\n) SELECT json_object(${fields.join()}) FROM answer`,
      )
      .pluck();
  }

  #connected(): Database.Database {
    if (!this.#database) throw new Error('No database is open');
    return this.#database;
  }
}

function inOrder(params: Value[]): unknown[] {
  return params.map(toSql);
}

/** To this SQLite library `?1` is a parameter with the name "1". */
function byNumber(params: Value[]): unknown[] {
  const named: Record<number, unknown> = {};
  params.forEach((value, index) => {
    named[index + 1] = toSql(value);
  });
  return [named];
}

/** Whole numbers are bound as such: SQLite would write 7.0 into a text otherwise. */
function toSql(value: Value): Value | bigint {
  return Number.isSafeInteger(value) ? BigInt(value as number) : value;
}
