import { KeptValue } from '../../app/kept-value';
import { FileUtils } from '../../base/file-utils';
import { groupBy } from '../../base/group-by';

type Library = 'video' | 'music';

/**
 * What the user did with a file or folder, by its media path key: removed it alone, removed it with
 * all that lies in it, or chose it again although it lies in a removed folder; perhaps only the files
 * that lie directly in it. "everywhere": the account's server knows it, too.
 */
type Removed = 'removed' | 'emptied';
type Mark = Removed | `${Removed} everywhere` | 'chosen' | 'files chosen';
type Marks = Readonly<Record<string, Mark>>;

/** The folder that holds all sources. */
export const ALL_FILES = '';

const marksOf = {
  video: new KeptValue<Marks>('removed_files_video', {}),
  music: new KeptValue<Marks>('removed_files_music', {}),
};

interface Removal {
  /** Of a folder, also what lies in it, now or later. */
  readonly withContents?: boolean;
  /** The server has heard of it: what it lists from now on was chosen elsewhere. */
  readonly isEverywhere?: boolean;
}

/**
 * Scans look through the same folders again and again, and the account's server lists what any of
 * the user's devices has found. What he took out of the library stays out until he chooses it again.
 */
export const RemovedFiles = {
  /** What other devices removed. This may be heard of late: what was removed alone here stays so. */
  remember(library: Library, keys: readonly string[], removal: Removal = {}): Promise<void> {
    return marksOf[library].change((marks) => ({
      ...removedAlone(marks),
      ...withRemoved(marks, keys, removal),
    }));
  },

  /**
   * The same for what `work` takes out; when it fails, nothing is noted down. All questions to this
   * list wait for its end, so that no scan stores or reports what is just leaving. `work` answers
   * whether the server has heard of it.
   */
  remove(
    library: Library,
    keys: readonly string[],
    { withContents }: Pick<Removal, 'withContents'>,
    work: () => Promise<boolean>,
  ): Promise<void> {
    return marksOf[library].change(async (marks) =>
      withRemoved(marks, keys, { withContents, isEverywhere: await work() }),
    );
  },

  /** The user wants these, and what lies in them. */
  choose(library: Library, keys: readonly string[]): Promise<void> {
    return marksOf[library].change((marks) => {
      if (Object.keys(marks).length === 0) return null;
      const kept = withoutFolders(marks, keys);
      const below = keys.filter((key) => isRemoved(kept, key));
      return { ...kept, ...Object.fromEntries(below.map((key) => [plain(key), 'chosen'])) };
    });
  },

  /**
   * The server lists these although they were removed: another device has chosen them again. New
   * files are then wanted there, too: in all of a folder that was chosen, one of the `tracked` ones,
   * or else only beside the listed files, because they may have been chosen one by one.
   */
  chosenElsewhere(
    library: Library,
    listed: () => Promise<Iterable<string>>,
    tracked: ReadonlySet<string>,
  ): Promise<void> {
    return marksOf[library].change(async (marks) => {
      const kept = { ...marks };
      const keys = Array.from(await listed(), plain);
      for (const key of keys) delete kept[key];
      const inRemoved = keys.filter((key) => isRemoved(kept, key));
      const places = groupBy(inRemoved, (key) => largestChoice(kept, key, tracked));
      for (const [folder, inside] of places) {
        const isTracked = nearest(folder, (part) => tracked.has(part)) !== null;
        const isWhole = isTracked || !inside.every(isFile);
        kept[chosenPart(folder, inside)] = isWhole ? 'chosen' : 'files chosen';
      }
      return kept;
    });
  },

  /** Answers for one scan whether a file or folder is to stay out. */
  async reader(library: Library): Promise<(key: string) => boolean> {
    const marks = await marksOf[library].get();
    return Object.keys(marks).length === 0 ? () => false : (key) => isRemoved(marks, key);
  },

  /** The same for what the server lists. */
  async readerOfListed(library: Library): Promise<(key: string) => boolean> {
    const marks = await marksOf[library].get();
    if (Object.keys(marks).length === 0) return () => false;
    return (key) => isRemoved(marks, key) && !isKnownEverywhere(nearestMark(marks, key));
  },

  /** The library belongs to somebody else from now on. */
  forget: (library: Library): Promise<void> => marksOf[library].clear(),
};

function plain(key: string): string {
  return key.endsWith('/') ? key.slice(0, -1) : key;
}

function withRemoved(
  marks: Marks,
  keys: readonly string[],
  { withContents = false, isEverywhere = false }: Removal,
): Marks {
  const kind = withContents ? 'emptied' : 'removed';
  const mark: Mark = isEverywhere ? `${kind} everywhere` : kind;
  return {
    ...(withContents ? withoutFolders(marks, keys) : marks),
    ...Object.fromEntries(keys.map((key) => [plain(key), mark])),
  };
}

function removedAlone(marks: Marks): Marks {
  return Object.fromEntries(
    Object.entries(marks).filter(([, mark]) => mark === 'removed' || mark === 'removed everywhere'),
  );
}

function nearestMark(marks: Marks, key: string): Mark | undefined {
  const folder = markedFolder(marks, key);
  const mark = marks[plain(key)] ?? marks[folder];
  if (mark !== 'files chosen') return mark;
  const isMeant = plain(key) === folder || (isFile(key) && key.lastIndexOf('/') === folder.length);
  return isMeant ? 'chosen' : 'emptied everywhere';
}

/** The mark of a file says nothing about its neighbours. */
function markedFolder(marks: Marks, key: string): string {
  return nearest(key, (folder) => marks[folder]?.startsWith('removed') === false) ?? ALL_FILES;
}

/** What another device can have chosen at most, to have this file again. */
function largestChoice(marks: Marks, key: string, tracked: ReadonlySet<string>): string {
  const chosen = nearest(key, (folder) => tracked.has(folder));
  return longer(
    chosen ?? nearest(key, (folder) => folder !== key) ?? key,
    markedFolder(marks, key),
  );
}

/** A series is listed as a folder, and nobody chooses that alone without its being tracked. */
function chosenPart(folder: string, listed: readonly string[]): string {
  if (!listed.every(isFile)) return folder;
  const isAround = (part: string) => listed.every((key) => key.startsWith(`${part}/`));
  return longer(folder, nearest(listed[0]!, isAround) ?? ALL_FILES);
}

function isFile(key: string): boolean {
  return FileUtils.isVideoFile(key) || FileUtils.isAudioFile(key);
}

function longer(one: string, other: string): string {
  return other.length > one.length ? other : one;
}

/** Goes up from the key itself through the folders around it. */
function nearest(key: string, isIt: (key: string) => boolean): string | null {
  for (let end = key.length; end > 0; end = key.lastIndexOf('/', end - 1)) {
    const above = key.slice(0, end);
    if (isIt(above)) return above;
  }
  return null;
}

function isRemoved(marks: Marks, key: string): boolean {
  return (nearestMark(marks, key) ?? 'chosen') !== 'chosen';
}

function isKnownEverywhere(mark: Mark | undefined): boolean {
  return mark === 'chosen' || mark === 'removed everywhere' || mark === 'emptied everywhere';
}

function withoutFolders(marks: Marks, folders: readonly string[]): Marks {
  const chosen = new Set(folders.map(plain));
  if (chosen.has(ALL_FILES)) return {};
  const isInside = (key: string) => nearest(key, (folder) => chosen.has(folder)) !== null;
  return Object.fromEntries(Object.entries(marks).filter(([key]) => !isInside(key)));
}
