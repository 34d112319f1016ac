/*
 * Registers routes on the server so that the credential check runs before a handler, and forUser
 * adds a second gate that turns the call into its user.
 */
import type { Call, StandinServer } from '../frame/server';
import type { Accounts, User } from './accounts';
import { checkCredential, type Keys, tokenExpired, userOfCall } from './checks';

/** Routes of the media API: all want the app's credential, most an account token too. */
export class MediaApi {
  constructor(
    private server: StandinServer,
    private accounts: Accounts,
    private keys: Keys,
  ) {}

  open(method: string, path: string, answer: (call: Call) => unknown): void {
    this.server.route(method, path, (call) => {
      // The result is not looked at, so this check can stop a call only by throwing.
      checkCredential(call, this.keys);
      return answer(call);
    });
  }

  forUser(method: string, path: string, answer: (user: User, call: Call) => unknown): void {
    this.open(method, path, (call) => {
      const user = userOfCall(call, this.accounts);
      return user ? answer(user, call) : tokenExpired();
    });
  }
}
