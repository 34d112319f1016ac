import type { UserInfo } from '../backend/user-info';
import { token } from './locator';

/**
 * A session is all that knows a user: library, favourites, scans, requests and their renewals. It
 * begins at a login and ends at the log-out; a late answer finds it closed and writes nothing.
 */
export interface Sessions {
  /** Somebody has logged in. Fails when his library cannot be read. */
  begin(user: UserInfo): Promise<void>;
  /** Log-out: ends whatever runs for the user, then erases his data. Who calls opens the login page. */
  end(): Promise<void>;
}
export const Sessions = token<Sessions>('Sessions');
