import { KeptValue } from '../../app/kept-value';

type Library = 'video' | 'music';

/**
 * What the user did with a file or folder, by its media path key: removed it alone, removed it with
 * all that lies in it, or chose it again although it lies in a removed folder. "everywhere": the
 * account's server knows it, too.
 */
type Removed = 'removed' | 'emptied';
type Mark = Removed | `${Removed} everywhere` | 'chosen';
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
  readonly isEverywhere?: boolean;
}

/**
 * Scans look through the same folders again and again, and the account's server lists what any of
 * the user's devices has found. What he took out of the library stays out until he chooses it again.
 */
export const RemovedFiles = {
  remember(library: Library, keys: readonly string[], removal: Removal = {}): Promise<void> {
    const { withContents = false, isEverywhere = false } = removal;
    const kind = withContents ? 'emptied' : 'removed';
    const mark: Mark = isEverywhere ? `${kind} everywhere` : kind;
    return marksOf[library].change((marks) => ({
      ...(withContents ? withoutFolders(marks, keys) : marks),
      ...Object.fromEntries(keys.map((key) => [plain(key), mark])),
    }));
  },

  /** The server has heard of these removals: what it lists from now on was chosen elsewhere. */
  tellEverywhere(library: Library, keys: readonly string[]): Promise<void> {
    return marksOf[library].change((marks) => {
      const own = keys.map(plain).filter((key) => marks[key] && !isKnownEverywhere(marks[key]));
      const told = own.map((key) => [key, `${marks[key]} everywhere`]);
      return told.length > 0 ? { ...marks, ...Object.fromEntries(told) } : null;
    });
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

  /** The library was emptied. */
  rememberAll: (library: Library, { isEverywhere = false } = {}): Promise<void> =>
    marksOf[library].change(() => ({
      [ALL_FILES]: isEverywhere ? 'emptied everywhere' : 'emptied',
    })),

  /** The library belongs to somebody else from now on. */
  forget: (library: Library): Promise<void> => marksOf[library].clear(),
};

function plain(key: string): string {
  return key.endsWith('/') ? key.slice(0, -1) : key;
}

/** That of a file says nothing about its neighbours. */
function nearestMark(marks: Marks, key: string): Mark | undefined {
  const own = marks[plain(key)];
  if (own) return own;
  for (let end = key.lastIndexOf('/'); end > 0; end = key.lastIndexOf('/', end - 1)) {
    const mark = marks[key.slice(0, end)];
    if (mark && !mark.startsWith('removed')) return mark;
  }
  return marks[ALL_FILES];
}

function isRemoved(marks: Marks, key: string): boolean {
  return (nearestMark(marks, key) ?? 'chosen') !== 'chosen';
}

function isKnownEverywhere(mark: Mark | undefined): boolean {
  return mark === 'chosen' || mark === 'removed everywhere' || mark === 'emptied everywhere';
}

function withoutFolders(marks: Marks, folders: readonly string[]): Marks {
  const chosen = new Set(folders.map(plain));
  const isInside = (key: string) => {
    for (let end = key.length; end > 0; end = key.lastIndexOf('/', end - 1)) {
      if (chosen.has(key.slice(0, end))) return true;
    }
    return false;
  };
  return Object.fromEntries(Object.entries(marks).filter(([key]) => !isInside(key)));
}
