import type { AppDatabase } from './app-database';
import type { BackendMirror } from './user/backend-mirror';
import type { Outbox } from './user/outbox';

/** What the operations of the repository work with. */
export interface DatabaseContext {
  readonly database: AppDatabase;
  /** Milliseconds since the epoch. */
  now(): number;
  /** Tells the app of a change (see `app/events.ts`). */
  fire(event: object): void;
  /** Writes a line to the host's log. */
  log(line: string): void;
  readonly mirror: BackendMirror;
}

/** The same for operations that tell the account's server of a change. */
export interface RepositoryContext extends DatabaseContext {
  readonly outbox: Outbox;
}
