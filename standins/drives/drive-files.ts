import { readdirSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { FileSortingUtils } from '../../src/base/file-sorting-utils';
import { FileUtils } from '../../src/base/file-utils';
import { Reply } from '../frame/reply';
import type { Call, StandinServer } from '../frame/server';

const media = fileURLToPath(new URL('../media/', import.meta.url));

export interface DriveFile {
  readonly id: string;
  readonly name: string;
  readonly parent: DriveFile | null;
  readonly isFolder: boolean;
  readonly size: number;
  /** In seconds since 1970. */
  readonly changedAt: number;
  readonly kind: 'video' | 'audio' | 'other';
  readonly children: DriveFile[];
  /** The file on this computer that is handed out for it. */
  readonly content: string | null;
}

/**
 * What lies on a drive. Every name that ends like a film or song plays one of the small collection
 * in `standins/media/`. Tests and others add and remove files from outside:
 *
 *     curl -d '{"paths": ["电影/新片.mkv", "空/"]}' $DRIVE/standin/files
 *     curl -X DELETE "$DRIVE/standin/files?path=电影/新片.mkv"
 */
export class DriveFiles {
  readonly root: DriveFile;
  readonly #byId = new Map<string, DriveFile>();
  readonly #contents: Record<DriveFile['kind'], string[]> = { video: [], audio: [], other: [] };
  #count = 0;

  /** `makeId` turns a running number into an id of this drive's kind. */
  constructor(
    rootId: string,
    private readonly makeId: (number: number) => string,
  ) {
    this.root = this.#keep({ ...folder, id: rootId, name: '', parent: null, children: [] });
    for (const path of readdirSync(media, { recursive: true, encoding: 'utf8' }).sort()) {
      if (!path.includes('.')) continue;
      this.#contents[kindOf(path)].push(join(media, path));
      this.add(path.replaceAll('\\', '/'), join(media, path));
    }
  }

  find(id: string): DriveFile | undefined {
    return this.#byId.get(id);
  }

  /** Makes a file with the folders above it, or only folders when the path ends with "/". */
  add(path: string, content?: string): DriveFile {
    const names = path.split('/').filter(Boolean);
    return names.reduce((parent, name, index) => {
      const known = parent.children.find((child) => child.name === name);
      if (known) return known;
      const isFolder = index < names.length - 1 || path.endsWith('/');
      const kind = isFolder ? 'other' : kindOf(name);
      const files = this.#contents[kind];
      const given = isFolder ? null : (content ?? files[this.#count % files.length] ?? null);
      const size = isFolder ? 0 : 1_000_000 + name.length;
      const plain = { id: this.makeId(++this.#count), name, parent, isFolder, size, kind };
      const changedAt = 1_767_585_600 + this.#count * 60;
      const file = this.#keep({ ...plain, changedAt, content: given, children: [] });
      parent.children.push(file);
      return file;
    }, this.root);
  }

  /** What lies at a path from the top, e.g. "电影/新片.mkv". */
  at(path: string): DriveFile | undefined {
    const names = path.split('/').filter(Boolean);
    return names.reduce<DriveFile | undefined>(
      (parent, name) => parent?.children.find((child) => child.name === name),
      this.root,
    );
  }

  remove(path: string): boolean {
    const file = this.at(path);
    if (!file?.parent) return false;
    file.parent.children.splice(file.parent.children.indexOf(file), 1);
    const forget = (each: DriveFile): void => {
      this.#byId.delete(each.id);
      each.children.forEach(forget);
    };
    forget(file);
    return true;
  }

  /** Lets tests change the drive, and hands out the contents of its files at `/files/:id`. */
  serve(server: StandinServer, mayRead: (call: Call, file: DriveFile) => boolean): void {
    server.route('POST', '/standin/files', (call) => {
      for (const path of call.json<{ paths: string[] }>().paths) this.add(path);
      return null;
    });
    server.route('DELETE', '/standin/files', ({ query }) => this.remove(query.get('path') ?? ''));
    server.route('*', '/files/:id', async (call) => {
      const file = this.find(call.params.id ?? '');
      if (!file?.content) return new Reply(404, 'gone');
      if (!mayRead(call, file)) return new Reply(403, 'forbidden');
      await stat(file.content);
      return Reply.file(file.content, call.headers);
    });
  }

  #keep(file: DriveFile): DriveFile {
    this.#byId.set(file.id, file);
    return file;
  }
}

const folder = {
  isFolder: true,
  size: 0,
  changedAt: 1_767_585_600,
  kind: 'other',
  content: null,
} as const;

function kindOf(name: string): DriveFile['kind'] {
  if (FileUtils.isVideoFile(name)) return 'video';
  return FileUtils.isAudioFile(name) ? 'audio' : 'other';
}

/** Folders first, then by one of the usual fields. */
export function inOrder(
  files: readonly DriveFile[],
  field: 'name' | 'time' | 'size',
  isDescending: boolean,
): DriveFile[] {
  const comparisons = {
    name: (one: DriveFile, other: DriveFile) =>
      FileSortingUtils.naturalCompare(one.name, other.name),
    time: (one: DriveFile, other: DriveFile) => one.changedAt - other.changedAt,
    size: (one: DriveFile, other: DriveFile) => one.size - other.size,
  };
  return files.toSorted(
    (one, other) =>
      Number(other.isFolder) - Number(one.isFolder) ||
      comparisons[field](one, other) * (isDescending ? -1 : 1),
  );
}

/** The drive's own page on which a user signs in: one button, which leads to where the app asked. */
export function signInPage(drive: string, { query }: Call): Reply {
  const target = new URL(query.get('redirect_uri') ?? 'about:blank');
  target.searchParams.set('code', `${drive}-${Math.random().toString(36).slice(2)}`);
  target.searchParams.set('state', query.get('state') ?? '');
  return Reply.text(
    `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${drive}</title><style>body{margin:0;display:grid;place-content:center;gap:20px;height:100vh;
font:16px sans-serif;text-align:center}a{padding:14px 48px;border-radius:8px;background:#2468f2;
color:#fff;text-decoration:none}</style><p>${drive}：允许应用访问你的文件？</p>
<a href="${target.href.replaceAll('&', '&amp;')}">授权登录</a>`,
    'text/html',
  );
}
