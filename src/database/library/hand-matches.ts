import { KeptValue } from '../../app/kept-value';

const paths = new KeptValue<readonly string[]>('hand_matched_files', []);

/**
 * Files whose title the user has corrected. A scan may know better than an earlier scan, but not
 * better than he does.
 */
export const HandMatches = {
  remember: (corrected: readonly string[]) =>
    paths.change((known) => [...new Set([...known, ...corrected])]),

  all: async (): Promise<ReadonlySet<string>> => new Set(await paths.get()),

  /** The library was emptied, or belongs to somebody else from now on. */
  forget: () => paths.clear(),
};
