/** A source at which the user keeps films. */
export interface Shelf {
  readonly type: '115' | 'baidu' | 'samba';
  readonly connectionId: string;
  /** What the keys of its files begin with, up to the first folder that the user sees. */
  readonly root: string;
}

const SEASON = '片库/雾港来信/第一季';
const EPISODES = ['01.mkv', '02.mkv'].map((name) => `${SEASON}/${name}`);

/** Some titles lie at several sources. */
const FILMS: Record<Shelf['type'], readonly string[]> = {
  '115': ['片库/渔光曲 (1934).mkv', '片库/老片/大路 (1935).mkv', '片库/老片/小城之春 (1948).mkv'],
  baidu: ['片库/老片/神女 (1934).mkv', '片库/老片/马路天使 (1937).mkv', '片库/小城之春 (1948).mkv'],
  samba: ['片库/老片/淘金记 (1925).mkv', '片库/新片/小城之春 (1948).mkv', '片库/将军号 (1926).mkv'],
};

export const filesOf = (type: Shelf['type']): readonly string[] => [...FILMS[type], ...EPISODES];

/** A title as the library keeps it: a film's file, or the folder of a season. */
interface Title {
  readonly key: string;
  readonly name: string;
}

/** What lies where, by the keys under which the library would know it. */
export class Shelves {
  readonly shelves: readonly Shelf[];
  readonly titles: Title[] = [];
  /** Folders and files that the user can tick in the explorer. */
  readonly entries = new Set<string>();

  constructor(shelves: readonly Shelf[]) {
    this.shelves = shelves;
    for (const shelf of shelves) {
      for (const path of [...FILMS[shelf.type], SEASON]) this.add(shelf, path);
    }
  }

  add({ root }: Shelf, path: string): string {
    const key = `${root}/${path}`;
    for (let folder = key; folder !== root; folder = folderOf(folder)) this.entries.add(folder);
    const name = path === SEASON ? '雾港来信' : /([^/]+) \(\d+\)\.mkv$/.exec(path)![1]!;
    this.titles.push({ key, name });
    return key;
  }

  /** The entry itself and all that lies in it. */
  inside(folder: string): string[] {
    return [...this.entries].filter((key) => key === folder || key.startsWith(`${folder}/`));
  }

  /** Where the explorer finds an entry: the names on the way down from the top of its source. */
  wayTo(key: string): { shelf: Shelf; names: string[] } {
    const shelf = this.shelves.find(({ root }) => key.startsWith(`${root}/`))!;
    return { shelf, names: key.slice(shelf.root.length + 1).split('/') };
  }
}

export function folderOf(key: string): string {
  return key.slice(0, key.lastIndexOf('/'));
}
