import { setting } from '../../base/settings';

/** A login as the drive hands it out, by way of the backend. */
export interface GrantedToken {
  readonly accessToken: string;
  readonly refreshToken: string;
  /** In seconds. */
  readonly expiresIn: number;
  /** The answer as it came, which the backend keeps for the user's other devices. */
  readonly answer: object;
}

/**
 * How a user signs in to a drive: on the drive's own page, which ends at an address of the backend.
 * The token then waits there under the state that this login made up.
 */
export interface DriveSignIn {
  /** Over the page. */
  readonly title: string;
  /** The address at which the drive's page begins. */
  address(state: string): string;
  /** Where it ends. */
  readonly callback: string;
  /** The callback carries a code without which there is no token. */
  readonly needsCode?: true;
  /** Fails with a `SourceError` whose text says why there is none. */
  fetchToken(state: string, code: string): Promise<GrantedToken>;
  /** Whose login it is; null when the drive does not say. */
  fetchAccount(): Promise<{ readonly id: string; readonly name: string } | null>;
  /** Said when all is done. */
  readonly welcome?: string;
  /** Asks for a login that is confirmed in the drive's own app; null when there is no such way. */
  askApp?(): Promise<AppLogin | null>;
}

/** A login that waits for the user to confirm it in the drive's app. */
export interface AppLogin {
  /** Opens the app where the user confirms it. */
  readonly address: string;
  /** In seconds: how often the drive may be asked, and how long it waits. */
  readonly interval: number;
  readonly expiresIn: number;
  poll(): Promise<AppAnswer>;
}
export type AppAnswer = GrantedToken | 'pending' | 'denied' | 'expired';

/** Where the backend takes what the drives' pages end with. */
export function callbackAddress(name: string): string {
  return `${setting('mediaApiAddress')}/mediaplay/accountCallBack/${name}AuthorizeCallback`;
}

/** A page of the drive with a query in this order. */
export function pageAddress(address: string, query: Readonly<Record<string, string>>): string {
  return `${address}?${new URLSearchParams(query)}`;
}
