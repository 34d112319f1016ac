import { renameSync } from 'node:fs';
import path from 'node:path';
import Database from 'better-sqlite3';

/** Rows in one answer: the page reads such a piece of a library in a few milliseconds. */
const PIECE_ROWS = 200;
const STATEMENTS_KEPT = 300;

type Value = string | number | null;
type Message =
  | { id: number; do: 'open'; file: string; setup?: string[] }
  | { id: number; do: 'setAside'; file: string }
  | { id: number; do: 'query'; sql: string; params?: Value[] }
  | { id: number; do: 'run'; sql: string; params?: Value[] }
  | { id: number; do: 'batch'; sql: string[]; steps: [statement: number, params: Value[]][] };

interface Prepared {
  statement: Database.Statement<unknown[]>;
  bind: (params: Value[]) => unknown[];
}

/** A statement that answers with rows; as texts of JSON lists where SQLite can write them itself. */
interface PreparedQuery extends Prepared {
  columns: string;
  answersJson: boolean;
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
  readonly #queries = new Map<string, PreparedQuery>();

  /** Without a folder the database lives in memory. */
  constructor(folder: string | null) {
    this.#folder = folder;
  }

  handle(text: string, send: (answer: string) => void): void {
    const message = readMessage(text);
    if (!message) return;
    try {
      if (message.do === 'open') {
        this.#open(message.file);
        for (const sql of message.setup ?? []) this.#run(sql);
        send(`{"id":${message.id}}`);
      } else if (message.do === 'setAside') {
        this.#setAside(message.file);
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
    this.#forgetPrepared();
    this.#database?.close();
    this.#database = null;
  }

  /** The next opening begins with an empty file; the old one stays beside it. */
  #setAside(file: string): void {
    checkName(file);
    this.close();
    const stored = path.join(this.#folder ?? '', file);
    if (this.#folder) renameSync(stored, `${stored}.${Date.now()}.old`);
  }

  #open(file: string): void {
    if (this.#database && this.#file === file) return;
    checkName(file);
    this.close();
    const database = new Database(this.#folder ? path.join(this.#folder, file) : ':memory:');
    // A plain journal keeps everything in the one file, which can then be copied or replaced as it is.
    database.pragma('journal_mode = TRUNCATE');
    database.pragma('synchronous = FULL');
    database.pragma('temp_store = MEMORY');
    database.pragma('cache_size = -64000');
    this.#database = database;
    this.#file = file;
  }

  #query(id: number, sql: string, params: Value[] = [], send: (answer: string) => void): void {
    const { statement, columns, answersJson, bind } = this.#prepareQuery(sql);
    let rows: string[] = [];
    const piece = (more: boolean) =>
      `{"id":${id},"more":${more},"columns":${columns},"rows":[${rows.join()}]}`;
    for (const row of statement.iterate(...bind(params))) {
      if (rows.length === PIECE_ROWS) {
        send(piece(true));
        rows = [];
      }
      rows.push(answersJson ? (row as string) : JSON.stringify(row));
    }
    send(piece(false));
  }

  #run(sql: string, params: Value[] = []): [changes: number, lastInsertRowid: number] {
    const { statement, bind } = this.#prepare(sql);
    const values = bind(params);
    if (statement.reader) return [statement.all(...values).length, 0];
    const { changes, lastInsertRowid } = statement.run(...values);
    if (/^\s*(create|alter|drop)\b/i.test(sql)) this.#forgetPrepared();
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

  #prepare(sql: string): Prepared {
    let prepared = this.#prepared.get(sql);
    if (!prepared) {
      if (this.#prepared.size >= STATEMENTS_KEPT) this.#prepared.clear();
      prepared = { statement: this.#connected().prepare(sql), bind: bindingOf(sql) };
      this.#prepared.set(sql, prepared);
    }
    return prepared;
  }

  /** SQLite writes the JSON of a long list several times faster than we could from its values. */
  #prepareQuery(sql: string): PreparedQuery {
    const known = this.#queries.get(sql);
    if (known) return known;
    const plain = this.#connected().prepare<unknown[]>(sql);
    const names = plain.columns().map((column) => column.name);
    const answersJson = /^\s*(select|with)\b/i.test(sql);
    const places = names.map((_, index) => `c${index}`).join();
    const json = `WITH answer(${places}) AS (${sql}\n) SELECT json_array(${places}) FROM answer`;
    const query = {
      statement: answersJson ? this.#connected().prepare<unknown[]>(json).pluck() : plain.raw(),
      bind: bindingOf(sql),
      columns: JSON.stringify(names),
      answersJson,
    };
    if (this.#queries.size >= STATEMENTS_KEPT) this.#queries.clear();
    this.#queries.set(sql, query);
    return query;
  }

  #forgetPrepared(): void {
    this.#prepared.clear();
    this.#queries.clear();
  }

  #connected(): Database.Database {
    if (!this.#database) throw new Error('No database is open');
    return this.#database;
  }
}

function checkName(file: string): void {
  if (path.basename(file) !== file) throw new Error(`Not a file name: ${file}`);
}

/** Null for what is no message: nobody waits for an answer to it. */
function readMessage(text: string): Message | null {
  try {
    const message = JSON.parse(text) as Message | null;
    return Number.isInteger(message?.id) ? message : null;
  } catch {
    return null;
  }
}

function bindingOf(sql: string): Prepared['bind'] {
  return /\?\d/.test(sql) ? byNumber : inOrder;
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
