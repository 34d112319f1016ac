/*
 * Runs the SMB and NFS drivers against a host held in memory, so protocol, source and host channel
 * are tested together. Before each test a new host and a share server with one film are set up;
 * sourcesOf then builds both drivers over a repository that gives the same row for any connection
 * id. Tests steer the outcome through the shared host and server, and through the row they pass
 * in.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { NfsConnectionEntity } from '../../database/connections/nfs-connection-entity';
import { SmbConnectionEntity } from '../../database/connections/smb-connection-entity';
import { setHost } from '../../host/current';
import { HostError } from '../../host/host';
import { MemoryHost } from '../../host/memory-host';
import type { ListRequest } from '../source-driver';
import { type ShareHost, serveShares } from '../testing/share-host';
import { nfsShares, smbShares } from './share-protocols';
import { ShareSource } from './share-source';
import { ZelDeviceUtils } from './zel-device-utils';

const place = { id: 'c', name: 'n', ip: 'nas', sharePath: '/films', createdAt: 1 };
const plain = SmbConnectionEntity.create(place);
/**
 * Mixes signs that get escaped in a library address (space, "@", ";") with signs that stay as they
 * are ("%", ":", "/").
 */
const withLogin = SmbConnectionEntity.create({
  ...place,
  domain: 'home',
  username: 'a b',
  password: 'p@s;s%:/',
});
const browse: ListRequest = { purpose: 'browse', sort: null, mark: null };
const top = { connectionId: 'c', thirdPartId: null };
const stored = { connectionId: 'c', thirdPartId: '/films/a#1.mkv' };

let host: MemoryHost;
let server: ShareHost;
beforeEach(() => {
  host = new MemoryHost();
  setHost(host);
  server = serveShares(host, ['/films/a#1.mkv']);
  vi.spyOn(console, 'debug').mockImplementation(() => {});
});

/**
 * Null stands for a deleted connection in both drivers, since the NFS lookup passes the same null
 * on.
 */
function sourcesOf(smb: SmbConnectionEntity | null = plain) {
  const repository = {
    getSmbConnection: async () => smb,
    getNfsConnection: async () => smb && NfsConnectionEntity.create(place),
  };
  const samba = new ShareSource(smbShares, repository);
  return { samba, nfs: new ShareSource(nfsShares, repository) };
}

test('a tapped film has its login as it is stored, one of the library has it escaped', async () => {
  // The double slash in tapped addresses comes from open, which puts "/" before a path that
  // already starts with one. Without a login its empty parts still leave ";:@" in the SMB address.
  const cases = [
    [sourcesOf().samba, 'smb://;:@nas//films/a#1.mkv', 'smb://;:@nas/films/a#1.mkv'],
    [
      sourcesOf(withLogin).samba,
      'smb://home;a b:p@s;s%:/@nas//films/a#1.mkv',
      'smb://home;a%20b:p%40s%3Bs%:/@nas/films/a#1.mkv',
    ],
    [sourcesOf().nfs, 'nfs://nas//films/a#1.mkv', 'nfs://nas/films/a#1.mkv'],
  ] as const;
  for (const [source, tapped, ofLibrary] of cases) {
    const [film] = (await source.list(top, browse)).entries;
    expect(await source.open(film!, { folder: top, key: '' })).toEqual({ url: tapped });
    // One queued answer is enough: the row with the webdav key gets null before the host is asked.
    vi.spyOn(ZelDeviceUtils, 'isSmbOrNfsFileExits').mockResolvedValueOnce(true);
    const row = { ...stored, path: `${source.type}://c/films/a#1.mkv` };
    expect(await source.playAddress(row)).toBe(ofLibrary);
    expect(await source.playAddress({ ...row, path: 'webdav://c/a' })).toBeNull();
  }
});

test('a film that has gone is told apart from a server that does not answer', async () => {
  const { samba, nfs } = sourcesOf();
  const gone = { ...stored, thirdPartId: '/films/b.mkv' };
  await expect(samba.playAddress({ ...gone, path: 'samba://c/films/b.mkv' })).rejects.toMatchObject(
    {
      message: '文件未找到，请检查Smb配置',
    },
  );
  // The empty path does no harm, as isGone builds the address from thirdPartId and connectionId
  // alone.
  expect(await samba.isGone({ ...gone, path: '' })).toBe(true);
  expect(await samba.isConnected('c')).toBe(true);

  server.failure = new HostError('unreachable', '无法连接服务器');
  for (const source of [samba, nfs]) {
    const row = { ...stored, path: `${source.type}://c/films/a#1.mkv` };
    const reason = { kind: 'unreachable', message: '无法连接服务器' };
    await expect(source.playAddress(row)).rejects.toMatchObject(reason);
  }
  // An outage must reject here; resolving to true would report the film as removed.
  await expect(samba.isGone({ ...gone, path: '' })).rejects.toThrow();
  expect(await samba.isConnected('c')).toBe(false);
});

test('without Wi-Fi a share looks empty, but a series still finds its episodes', async () => {
  host.networkKinds = ['mobile', 'vpn'];
  for (const source of Object.values(sourcesOf())) {
    // Both drivers talk to the same server, so the calls of the first would show up in the check
    // of the second.
    server.asked.length = 0;
    expect((await source.list(top, browse)).entries).toEqual([]);
    // The folder itself is never asked for: the Wi-Fi check alone gives the empty list.
    expect(server.asked.map(({ method }) => method)).toEqual(['isWifiConnected']);
    const episodes = await source.list(top, { ...browse, purpose: 'episodes' });
    expect(episodes.entries).toHaveLength(1);
  }
});

test('a connection that was deleted is named as the reason, and its keys say "unknown"', async () => {
  for (const source of Object.values(sourcesOf(null))) {
    const failure = await source.list(top, browse).catch((error) => error);
    expect(source.explainFailure(failure)).toBe('连接信息不存在');
    expect(await source.getPreFix('c')).toBe(`${source.type}://unknown`);
  }
});

test('answers of the host that cannot be read are failures, not empty folders', async () => {
  const list = () => ZelDeviceUtils.getZelNfsFileListForEpisode('nas', '/');
  // Each row fails one step later than the one before: no array, an entry that is no text, text
  // that is no JSON, a type that is no number. The last is a host error whose empty text is
  // written as "null".
  const cases: [answer: unknown, message: string | RegExp][] = [
    [{ a: 1 }, 'Invalid response type from native'],
    [[5], 'Invalid response type from native'],
    [['no json'], /JSON/],
    [['{"type":"folder"}'], /whole number expected/],
    [new HostError('missing', ''), 'Failed to get Nfs shares: null'],
  ];
  for (const [answer, message] of cases) {
    host.handle('zel_device', () => {
      if (answer instanceof Error) throw answer;
      return answer;
    });
    await expect(list()).rejects.toThrow(message);
    // The handler answers this method in the same way, and whatever is not exactly true counts as
    // no Wi-Fi.
    expect(await ZelDeviceUtils.isWifiConnected()).toBe(false);
  }
  host.handle('zel_device', () => ['{}']);
  expect(await list()).toEqual([{ name: null, path: null, type: null, size: null, timeMs: null }]);
});
