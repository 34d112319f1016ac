import type { WebDavConnection } from '../../database/connections/web-dav-connection';
import { SourceError } from '../source-driver';

const PAUSE = 5 * 60_000;

interface Attempt {
  readonly token: Promise<string>;
  refusedAt: number;
}

/**
 * Servers lock out whoever tries a wrong password a few times, and a scan would do so within a
 * second. What runs by itself therefore shares its logins, and leaves a refused one alone for a while.
 */
export class PatientLogins {
  readonly #attempts = new Map<string, Attempt>();

  run(connection: WebDavConnection, logIn: () => Promise<string>): Promise<string> {
    const last = this.#attempts.get(keyOf(connection));
    return last && performance.now() - last.refusedAt < PAUSE
      ? last.token
      : this.tryNow(connection, logIn);
  }

  /** The user himself asks for it. */
  tryNow(connection: WebDavConnection, logIn: () => Promise<string>): Promise<string> {
    const key = keyOf(connection);
    const attempt: Attempt = { token: logIn(), refusedAt: Number.POSITIVE_INFINITY };
    this.#attempts.set(key, attempt);
    attempt.token.then(
      () => this.#attempts.delete(key),
      (error) => {
        const isRefused = error instanceof SourceError && error.kind === 'signedOut';
        attempt.refusedAt = isRefused ? performance.now() : Number.NEGATIVE_INFINITY;
      },
    );
    return attempt.token;
  }
}

export function isSameLogin(one: WebDavConnection, other: WebDavConnection): boolean {
  return keyOf(one) === keyOf(other);
}

function keyOf({ url, username, password, path }: WebDavConnection): string {
  return JSON.stringify([url, username, password, path]);
}
