import type { Phones } from './phones';

/** A source at which the user keeps films. */
export interface Shelf {
  readonly type: '115' | 'baidu' | 'samba';
  readonly connectionId: string;
  /** What the keys of its files begin with, up to the first folder that the user sees. */
  readonly root: string;
}

const SEASON = '片库/雾港来信/第一季';

/** Some titles lie at several sources. */
const TITLES: Record<Shelf['type'], readonly string[]> = {
  '115': ['片库/渔光曲 (1934).mkv', '片库/老片/大路 (1935).mkv', '片库/老片/小城之春 (1948).mkv'],
  baidu: ['片库/老片/神女 (1934).mkv', '片库/老片/马路天使 (1937).mkv', '片库/小城之春 (1948).mkv'],
  samba: ['片库/老片/淘金记 (1925).mkv', '片库/新片/小城之春 (1948).mkv', '片库/将军号 (1926).mkv'],
};

/** The share's own folder on its server. */
export const SHARE = '/films';

/** What lies where, by the keys under which the library would know it. */
export class Shelves {
  #shelves: readonly Shelf[] = [];
  /** By its key what a title is called: a film's file, or the folder of a season. */
  readonly titles = new Map<string, string>();
  /** Folders and files that the user can tick in the explorer. */
  readonly entries = new Set<string>();
  /** All files of the server at home. */
  readonly nas: string[] = [];
  #unmounted: string[] = [];

  constructor(private readonly phones: Pick<Phones, 'addFiles' | 'removeFile'>) {}

  async fill(connectionId: string): Promise<void> {
    this.#shelves = [
      { type: '115', connectionId: '', root: '115:/' },
      { type: 'baidu', connectionId: '', root: 'baidu:/' },
      { type: 'samba', connectionId, root: `samba://${connectionId}${SHARE}` },
    ];
    for (const { type, root } of this.#shelves) {
      for (const path of [...TITLES[type], SEASON]) await this.put(`${root}/${path}`);
    }
  }

  async put(key: string): Promise<void> {
    const { shelf, path } = this.#placeOf(key);
    const files = path === SEASON ? [`${path}/01.mkv`, `${path}/02.mkv`] : [path];
    // A folder of the share is there as long as something lies in it.
    const onShare = [...files, `${folderOf(path)}/notes.txt`].map((file) => `${SHARE}/${file}`);
    if (shelf.type === 'samba') this.nas.push(...onShare);
    else await this.phones.addFiles(settings[shelf.type], files);
    for (const entry of [...this.around(key), key]) this.entries.add(entry);
    this.titles.set(key, path === SEASON ? '雾港来信' : /([^/]+) \(\d+\)/.exec(path)![1]!);
  }

  async takeAway(key: string): Promise<void> {
    const { shelf, path } = this.#placeOf(key);
    const isLeft = (file: string) => !`${file}/`.startsWith(`${SHARE}/${path}/`);
    if (shelf.type === 'samba') this.nas.splice(0, Infinity, ...this.nas.filter(isLeft));
    else await this.phones.removeFile(settings[shelf.type], path);
    this.entries.delete(key);
  }

  /** Without the disk on which the films lie, the folder that stands for it is empty. */
  unmount(): void {
    this.#unmounted = this.nas.splice(0, Infinity, `${SHARE}/notes.txt`, `${SHARE}/片库/`);
  }
  mount(): void {
    this.nas.splice(0, Infinity, ...this.#unmounted);
  }

  /** The entry itself and all that lies in it. */
  inside(folder: string): string[] {
    return [...this.entries].filter((key) => key === folder || key.startsWith(`${folder}/`));
  }

  titlesIn(folder: string): string[] {
    return this.inside(folder).filter((key) => this.titles.has(key));
  }

  /** The folders around an entry, the innermost first. */
  around(entry: string): string[] {
    const { shelf } = this.#placeOf(entry);
    const folders: string[] = [];
    for (let folder = folderOf(entry); folder !== shelf.root; folder = folderOf(folder)) {
      folders.push(folder);
    }
    return folders;
  }

  /** Where the explorer finds an entry: the names on the way down from the top of its source. */
  wayTo(key: string): { shelf: Shelf; names: string[] } {
    const { shelf, path } = this.#placeOf(key);
    return { shelf, names: path.split('/') };
  }

  #placeOf(key: string): { shelf: Shelf; path: string } {
    const shelf = this.#shelves.find(({ root }) => key.startsWith(`${root}/`))!;
    return { shelf, path: key.slice(shelf.root.length + 1) };
  }
}

const settings = { '115': 'pan115ApiAddress', baidu: 'baiduApiAddress' } as const;

function folderOf(key: string): string {
  return key.slice(0, key.lastIndexOf('/'));
}
