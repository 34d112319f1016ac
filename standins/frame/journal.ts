import { isUtf8 } from 'node:buffer';
import type { IncomingHttpHeaders } from 'node:http';
import { matchesPath } from './faults';

/** One request as a stand-in got it. */
export interface WrittenRequest {
  /** Grows by one with each request. */
  id: number;
  time: number;
  method: string;
  path: string;
  /** Names and values in the order in which they were sent. */
  query: [string, string][];
  headers: IncomingHttpHeaders;
  /** As text; bytes that are no text in Base64, and then `base64` is true. */
  body: string;
  base64: boolean;
  /** HTTP status of the answer; absent while it is being made, 0 when a fault kept it back. */
  status?: number;
}

export interface RequestFilter {
  /** A "*" at the end stands for anything. */
  path?: string;
  method?: string;
  /** Only requests with a higher id. */
  after?: number;
}

type JournalEntry = Omit<WrittenRequest, 'body' | 'base64'> & { body: Buffer };

const KEPT = 10_000;

/** Every request that a server got, the last ten thousand of them. */
export class Journal {
  #entries: JournalEntry[] = [];
  #nextId = 1;
  #waiting = new Set<() => void>();

  write(entry: Omit<JournalEntry, 'id' | 'time'>): JournalEntry {
    const written = { ...entry, id: this.#nextId++, time: Date.now() };
    this.#entries.push(written);
    // Dropped in lots: moving ten thousand entries for each request would cost more than the request.
    if (this.#entries.length > KEPT * 1.2) this.#entries = this.#entries.slice(-KEPT);
    return written;
  }

  /** Marks a request as dealt with; only now does it count for those who wait. */
  answered(entry: JournalEntry, status: number): void {
    entry.status = status;
    for (const look of [...this.#waiting]) look();
  }

  read(filter: RequestFilter = {}): WrittenRequest[] {
    return this.#entries.filter((entry) => matches(entry, filter)).map(readable);
  }

  /** Like `read`, but waits until there is an answered request to show, or the time is over. */
  async wait(filter: RequestFilter, milliseconds: number): Promise<WrittenRequest[]> {
    const found = () =>
      this.#entries.some((entry) => entry.status !== undefined && matches(entry, filter));
    if (!found()) {
      await new Promise<void>((resolve) => {
        const look = () => found() && finish();
        const finish = () => {
          clearTimeout(timer);
          this.#waiting.delete(look);
          resolve();
        };
        const timer = setTimeout(finish, milliseconds);
        this.#waiting.add(look);
      });
    }
    return this.read(filter);
  }

  clear(): void {
    this.#entries = [];
  }
}

function matches(entry: JournalEntry, { path, method, after }: RequestFilter): boolean {
  return (
    (after === undefined || entry.id > after) &&
    (!method || entry.method === method) &&
    (!path || matchesPath(path, entry.path))
  );
}

function readable(entry: JournalEntry): WrittenRequest {
  const text = isUtf8(entry.body);
  return { ...entry, body: entry.body.toString(text ? 'utf8' : 'base64'), base64: !text };
}
