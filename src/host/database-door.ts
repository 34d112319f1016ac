import {
  type DatabaseDoor,
  HostError,
  type SqlResult,
  type SqlRow,
  type SqlStatement,
  type SqlValue,
} from './host';
import type { SocketEvents } from './live-socket';

/** As much of a `LiveSocket` as the door uses; tests answer in memory. */
interface DatabaseLink {
  readonly isOpen: boolean;
  send(text: string): void;
  close(): void;
}

interface Answer {
  id: number;
  /** Further rows follow in another message. */
  more?: boolean;
  columns?: string[];
  rows?: SqlValue[][];
  results?: [changes: number, lastInsertRowid: number][];
  /** `statement` tells which one of a batch failed. */
  error?: { code: string; message: string; statement?: number };
}

interface Question {
  /** False while it waits for the socket to open. */
  sent: boolean;
  read?: (row: SqlRow) => unknown;
  records: unknown[];
  resolve: (answer: Answer & { records: unknown[] }) => void;
  reject: (error: HostError) => void;
}

/**
 * The page's end of the database socket. The host answers in the order of the questions; a long list
 * arrives in pieces, several on the way at once, each read in a task of its own.
 */
export class SocketDatabaseDoor implements DatabaseDoor {
  readonly #link: DatabaseLink;
  #opening: object | null = null;
  #lastId = 0;
  readonly #questions = new Map<number, Question>();

  constructor(connect: (events: SocketEvents) => DatabaseLink) {
    this.#link = connect({
      opened: () => this.#start(),
      message: (data) => this.#receive(JSON.parse(data as string)),
      closed: () => this.#lose(),
    });
  }

  async open(fileName: string, setup: readonly string[] = []): Promise<void> {
    const message = { do: 'open', file: fileName, setup };
    await this.#ask(message);
    this.#opening = message;
  }

  async setAside(fileName: string): Promise<void> {
    this.#opening = null;
    await this.#ask({ do: 'setAside', file: fileName });
  }

  async query<T>(
    sql: string,
    params?: SqlStatement['params'],
    read: (row: SqlRow) => T = (row) => row as T,
  ): Promise<T[]> {
    const answer = await this.#ask({ do: 'query', sql, params }, read);
    return answer.records as T[];
  }

  async run(sql: string, params?: SqlStatement['params']): Promise<SqlResult> {
    const answer = await this.#ask({ do: 'run', sql, params });
    return toResult(answer.results![0]!);
  }

  async batch(statements: readonly SqlStatement[]): Promise<SqlResult[]> {
    // A thousand rows are one long statement with a thousand sets of values: it is sent once.
    const places = new Map<string, number>();
    const steps = statements.map(({ sql, params }) => {
      const place = places.get(sql) ?? places.size;
      places.set(sql, place);
      return [place, params ?? []];
    });
    const answer = await this.#ask({ do: 'batch', sql: [...places.keys()], steps });
    return answer.results!.map(toResult);
  }

  close(): void {
    this.#link.close();
    this.#lose();
  }

  #ask(message: object, read?: (row: SqlRow) => unknown): Promise<Answer & { records: unknown[] }> {
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      this.#questions.set(id, { sent: this.#link.isOpen, read, records: [], resolve, reject });
      this.#link.send(JSON.stringify({ id, ...message }));
    });
  }

  #start(): void {
    // After a broken connection the host may be a new one that has no file open.
    if (this.#opening) this.#link.send(JSON.stringify({ id: 0, ...this.#opening }));
    for (const question of this.#questions.values()) question.sent = true;
  }

  #receive(answer: Answer): void {
    const question = this.#questions.get(answer.id);
    if (!question) return;
    if (answer.rows) addRecords(question, answer.columns!, answer.rows);
    if (answer.more) return;
    this.#questions.delete(answer.id);
    if (answer.error) {
      const { code, message, statement } = answer.error;
      question.reject(new HostError(code, message, { statement }));
    } else question.resolve({ ...answer, records: question.records });
  }

  /** Nobody knows whether the host still did what it was asked for. */
  #lose(): void {
    for (const [id, question] of this.#questions) {
      if (!question.sent) continue;
      this.#questions.delete(id);
      question.reject(new HostError('disconnected', 'The database cannot be reached'));
    }
  }
}

/** Copies of one empty row, of which only what is not null is filled in: the fastest way by far. */
function addRecords({ records, read }: Question, columns: string[], rows: SqlValue[][]): void {
  const empty: SqlRow = {};
  for (const column of columns) empty[column] = null;
  for (const values of rows) {
    const record = { ...empty };
    for (let index = 0; index < values.length; index++) {
      const value = values[index]!;
      if (value !== null) record[columns[index]!] = value;
    }
    records.push(read ? read(record) : record);
  }
}

function toResult([changes, lastInsertRowid]: [number, number]): SqlResult {
  return { changes, lastInsertRowid };
}
