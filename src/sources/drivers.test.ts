import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { makeFileListServer } from '../../standins/file-list/file-list-server';
import { NfsConnectionEntity } from '../database/connections/nfs-connection-entity';
import { SmbConnectionEntity } from '../database/connections/smb-connection-entity';
import { MemoryHost } from '../host/memory-host';
import { LocalSource } from './local/local-source';
import { mediaPathKey, prefixOf } from './media-path-key';
import { nfsShares, type ShareProtocol, type ShareRow, smbShares } from './shares/share-protocols';
import { ShareSource } from './shares/share-source';
import type { SourceDriver, SourceEntry, SourceFolder } from './source-driver';
import { MadeUpSource } from './testing/made-up-source';
import { serveShares } from './testing/share-host';
import { standardToken } from './webdav/standard-token';
import { connectToServers, webDavSourceOf } from './webdav/web-dav-fixture';

const NAMES = ['a.mkv', 'song.mp3', 'notes.txt', 'Films/b.mkv'];

/**
 * What explorer, scanner and player rely on, whatever the source. A new driver gets a line here:
 * over a source that holds a.mkv, song.mp3 and notes.txt, and in the folder Films b.mkv.
 */
const drivers: [SourceDriver, connectionId: string, keyOfB: string][] = [
  [localSource(), '', 'local://Films/b.mkv'],
  [shareSource(smbShares), 'c1', 'samba://c1/share/Films/b.mkv'],
  [shareSource(nfsShares), 'c1', 'nfs://c1/share/Films/b.mkv'],
  [madeUpSource(false), '', 'made-up://Films/b.mkv'],
  [madeUpSource(true), 'c1', 'made-up://c1/Films/b.mkv'],
  [await webDavSource(''), 'w1', 'webdav://w1/Films/b.mkv'],
  [await webDavSource('dav'), 'w1', 'webdav://w1/dav/Films/b.mkv'],
];

function localSource(): SourceDriver {
  const files = Object.fromEntries(NAMES.map((name) => [`/storage/${name}`, 'content']));
  return new LocalSource(new MemoryHost({ files }).files);
}
function shareSource(protocol: typeof smbShares | typeof nfsShares): SourceDriver {
  const row = { id: 'c1', name: 'n', ip: 'nas', sharePath: '/share', createdAt: 1 };
  const repository = {
    getSmbConnection: async () => SmbConnectionEntity.create(row),
    getNfsConnection: async () => NfsConnectionEntity.create(row),
  };
  return new ShareSource<ShareRow>(protocol as ShareProtocol<ShareRow>, repository);
}
function madeUpSource(hasConnections: boolean): SourceDriver {
  const folders = { '': ['Films/', 'a.mkv', 'song.mp3', 'notes.txt'], Films: ['b.mkv'] };
  return new MadeUpSource({ folders, hasConnections });
}

/** By its file list, or as standard WebDAV below this root. */
async function webDavSource(root: string): Promise<SourceDriver> {
  const folder = mkdtempSync(join(tmpdir(), 'drivers-'));
  for (const name of NAMES) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), 'content');
  }
  const login = { username: 'anna', password: 'secret' };
  const server = makeFileListServer({ folder, ...login });
  const url = await server.listen();
  afterAll(async () => {
    await server.close();
    rmSync(folder, { recursive: true });
  });
  const token = root && standardToken(login, root);
  return webDavSourceOf({ id: 'w1', url, token, path: root, ...login }).source;
}

beforeEach(() => {
  const files = NAMES.map((name) => `/share/${name}`);
  serveShares(connectToServers(), files);
});

describe.each(drivers)('$type', (source, connectionId, keyOfB) => {
  const first: SourceFolder = { connectionId, thirdPartId: null };
  const list = async (folder: SourceFolder, purpose: 'browse' | 'scan') => {
    const { entries } = await source.list(folder, { purpose, sort: null, mark: null });
    return new Map(entries.map((entry) => [entry.name, entry]));
  };
  const enter = (entry: SourceEntry) => ({ connectionId, thirdPartId: entry.thirdPartId });

  test.each(['browse', 'scan'] as const)('tells what its entries are (%s)', async (purpose) => {
    const entries = await list(first, purpose);
    const kinds = [...entries.values()].map(({ name, isDirectory, isVideo, isAudio }) => {
      const kind = [isDirectory && 'folder', isVideo && 'video', isAudio && 'audio'];
      return `${name}: ${kind.filter(Boolean).join()}`;
    });
    expect(kinds.sort()).toEqual([
      'Films: folder',
      'a.mkv: video',
      'notes.txt: ',
      'song.mp3: audio',
    ]);
    expect(entries.get('Films')!.size).toBe(0);
    expect(source.scan.isVideo(entries.get('a.mkv')!, 'chosen')).toBe(true);
    expect(source.scan.isAudio(entries.get('song.mp3')!, 'found')).toBe(true);
  });

  test('finds a file again by what library rows keep of it', async () => {
    const films = (await list(first, 'browse')).get('Films')!;
    const film = (await list(enter(films), 'browse')).get('b.mkv')!;
    const key = mediaPathKey(source, await prefixOf(source, connectionId), 'Films', film);
    expect(key).toBe(keyOfB);
    const row = { path: key, thirdPartId: film.thirdPartId, connectionId };
    expect(await source.playAddress(row)).toBeTruthy();
    expect(await source.isGone(row)).toBe(false);
    expect(await source.isGone({ ...row, thirdPartId: films.thirdPartId })).toBe(false);
    expect(await source.isGone({ ...row, thirdPartId: `${film.thirdPartId}.gone` })).toBe(true);
  });

  test('lists a folder that was restored from a saved task', async () => {
    if (!source.restoreEntry) return;
    const { id, name } = (await list(first, 'browse')).get('Films')!;
    const saved = { fileId: id, fileName: name, isDirectory: true, isVideo: false };
    const restored = source.restoreEntry(saved)!;
    expect([...(await list(enter(restored), 'scan')).keys()]).toEqual(['b.mkv']);
  });
});
