import { KeptValue } from '../../app/kept-value';

function correctedFiles(key: string) {
  const paths = new KeptValue<readonly string[]>(key, []);
  return {
    remember: (corrected: readonly string[]) =>
      paths.change((known) => [...new Set([...known, ...corrected])]),

    all: async (): Promise<ReadonlySet<string>> => new Set(await paths.get()),

    /** The library was emptied, or belongs to somebody else from now on. */
    forget: () => paths.clear(),
  };
}

/**
 * Files whose title the user has corrected. A scan may know better than an earlier scan, but not
 * better than he does.
 */
export const HandMatches = correctedFiles('hand_matched_files');

/** Songs that he has named himself: however that looks, it was not read wrongly. */
export const HandNamedSongs = correctedFiles('hand_named_songs');
