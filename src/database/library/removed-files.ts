import { host } from '../../host/current';

type Library = 'video' | 'music';

/**
 * What the user did with a file or folder, by its media path key: removed it alone, removed it with
 * all that lies in it, or chose it again although it lies in a removed folder.
 */
type Mark = 'removed' | 'emptied' | 'chosen';
type Marks = Record<string, Mark>;

const preferenceOf = (library: Library) => `removed_files_${library}`;

/** Changes wait for each other: two removals at once must both be kept. */
let lastChange: Promise<unknown> = Promise.resolve();

async function read(library: Library): Promise<Marks> {
  return (await host().preferences.get<Marks>(preferenceOf(library))) ?? {};
}

function change(library: Library, work: (marks: Marks) => Marks | null): Promise<void> {
  const done = lastChange.then(async () => {
    const marks = work(await read(library));
    if (marks) await host().preferences.set(preferenceOf(library), marks);
  });
  lastChange = done.catch(() => {});
  return done;
}

/**
 * Scans look through the same folders again and again. What the user took out of the library stays
 * out until he chooses it again.
 */
export const RemovedFiles = {
  /** `withContents`: of a folder, also what lies in it, now or later. */
  remember(library: Library, keys: readonly string[], { withContents = false } = {}) {
    const mark: Mark = withContents ? 'emptied' : 'removed';
    return change(library, (marks) => ({
      ...(withContents ? withoutFolders(marks, keys) : marks),
      ...Object.fromEntries(keys.map((key) => [plain(key), mark])),
    }));
  },

  /** The user wants these, and what lies in them. */
  choose(library: Library, keys: readonly string[]) {
    return change(library, (marks) => {
      if (Object.keys(marks).length === 0) return null;
      const kept = withoutFolders(marks, keys);
      const below = keys.filter((key) => isRemoved(kept, key));
      return { ...kept, ...Object.fromEntries(below.map((key) => [plain(key), 'chosen'])) };
    });
  },

  /** Answers for one scan whether a file or folder is to stay out. */
  async reader(library: Library): Promise<(key: string) => boolean> {
    await lastChange;
    const marks = await read(library);
    return Object.keys(marks).length === 0 ? () => false : (key) => isRemoved(marks, key);
  },

  /** The library was emptied, or belongs to somebody else from now on. */
  async forget(library: Library): Promise<void> {
    await lastChange;
    await host().preferences.remove(preferenceOf(library));
  },
};

function plain(key: string): string {
  return key.endsWith('/') ? key.slice(0, -1) : key;
}

/** The nearest mark counts; that of a file says nothing about its neighbours. */
function isRemoved(marks: Marks, key: string): boolean {
  const own = marks[plain(key)];
  if (own) return own !== 'chosen';
  for (let end = key.lastIndexOf('/'); end > 0; end = key.lastIndexOf('/', end - 1)) {
    const mark = marks[key.slice(0, end)];
    if (mark === 'emptied' || mark === 'chosen') return mark === 'emptied';
  }
  return false;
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
