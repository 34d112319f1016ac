import { host } from '../../host/current';

const KEY = 'hand_matched_files';

/** Changes wait for each other: two corrections at once must both be kept. */
let lastChange: Promise<unknown> = Promise.resolve();

/**
 * Files whose title the user has corrected. A scan may know better than an earlier scan, but not
 * better than he does.
 */
export const HandMatches = {
  remember(paths: readonly string[]): Promise<void> {
    const done = lastChange.then(async () => {
      const known = (await host().preferences.get<string[]>(KEY)) ?? [];
      await host().preferences.set(KEY, [...new Set([...known, ...paths])]);
    });
    lastChange = done.catch(() => {});
    return done;
  },

  async all(): Promise<ReadonlySet<string>> {
    await lastChange;
    return new Set((await host().preferences.get<string[]>(KEY)) ?? []);
  },

  /** The library was emptied, or belongs to somebody else from now on. */
  async forget(): Promise<void> {
    await lastChange;
    await host().preferences.remove(KEY);
  },
};
