import type { HeldLogin } from '../backend/held-login';
import type { UserInfo } from '../backend/user-info';
import { token } from './locator';

/** How much of a user lies on the phone. */
export interface Belongings {
  readonly films: number;
  readonly songs: number;
  readonly downloads: number;
  /** Connected drives, shares and servers. */
  readonly sources: number;
}

/**
 * A session is all that knows a user: library, favourites, scans, requests and their renewals. It
 * begins at a login and ends at the log-out; a late answer finds it closed and writes nothing.
 */
export interface Sessions {
  /** What somebody else has here and would lose if this user's session began; null: nothing. */
  lossThrough(user: UserInfo): Promise<Belongings | null>;
  /**
   * Somebody has logged in. `login`: his new login, which takes the place of the stored one; null:
   * that is the one. Fails when his library cannot be read.
   */
  begin(user: UserInfo, login: HeldLogin | null): Promise<void>;
  /** Log-out: ends whatever runs for the user, then erases his data. Who calls opens the login page. */
  end(): Promise<void>;
}
export const Sessions = token<Sessions>('Sessions');
