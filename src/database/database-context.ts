import type { AppDatabase } from './app-database';
import type { BackendMirror } from './user/backend-mirror';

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
