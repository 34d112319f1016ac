import { host } from '../host/current';

const PREFIX = 'former_account_connection_';

/**
 * Some media servers stay on the phone at log-out although they belong to the account that added
 * them. They are remembered here, so that their passwords are never copied to the next account. Keys
 * are "jellyfin_" or "flybull_" and the connection's id.
 */
export const FormerConnections = {
  remember: (keys: readonly string[]) =>
    Promise.all(keys.map((key) => host().preferences.set(PREFIX + key, true))),

  /** The present account has added or changed this one itself. */
  forget: (key: string) => host().preferences.remove(PREFIX + key),

  async all(): Promise<Set<string>> {
    const stored = await host().preferences.keys(PREFIX);
    return new Set(stored.map((key) => key.slice(PREFIX.length)));
  },
};
