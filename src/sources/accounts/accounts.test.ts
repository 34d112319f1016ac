/*
 * Runs the source kinds, their removal and their availability checks together against an in-memory
 * database and a test host that answers HTTP requests and port probes. Before each test a new
 * repository, availability service and removal service are wired to that host, so rows and
 * recorded requests do not carry over. Tests shape the outside world through shared variables:
 * `answer` for HTTP replies, `host.openPorts` for TCP and `isWebDavThere` for WebDAV. They then
 * look at what the database still holds and at which requests went out.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { AppUserIdManager } from '../../app/app-user-id-manager';
import { AppEventBus } from '../../app/events';
import { createBackend } from '../../backend/backend';
import { testSettings } from '../../backend/backend-fixture';
import { createDatabaseMirror } from '../../backend/database-mirror';
import { connectTestHost, type Reply, type SentRequest } from '../../base/http/http-fixture';
import { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import { NfsConnectionEntity } from '../../database/connections/nfs-connection-entity';
import { SmbConnectionEntity } from '../../database/connections/smb-connection-entity';
import { WebDavConnection } from '../../database/connections/web-dav-connection';
import type { DatabaseRepository } from '../../database/database-repository';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { openMemoryDatabase } from '../../database/testing/open-memory-database';
import type { MemoryHost } from '../../host/memory-host';
import { sendAccountCopies } from './account-copies';
import { MediaSourceAvailabilityService } from './media-source-availability-service';
import { sourceKind, sourceKinds } from './source-kinds';
import { SourceRemoval } from './source-removal';

let host: MemoryHost;
let requests: SentRequest[];
/**
 * Looked up anew for each request by the closure given to connectTestHost, so a test can change
 * the reply halfway through.
 */
let answer: (request: SentRequest) => Reply | Promise<Reply>;
let repository: DatabaseRepository;
let availability: MediaSourceAvailabilityService;
let removal: SourceRemoval;
/**
 * Has to be set before a WebDAV check runs: testConnection hands out whatever promise stands here
 * at that moment.
 */
let isWebDavThere: Promise<boolean>;
const stopScans = vi.fn();

beforeEach(async () => {
  stopScans.mockClear();
  answer = () => ({ body: { code: 200 } });
  ({ host, requests } = connectTestHost((request) => answer(request), { settings: testSettings }));
  const tokens = {
    getToken: async () => null,
    saveToken: async () => {},
    deleteToken: async () => {},
  };
  const { mediaApi } = createBackend(tokens);
  ({ repository } = await openMemoryDatabase({ mirror: createDatabaseMirror(mediaApi) }));
  const webDav = { testConnection: () => isWebDavThere };
  // `of` yields undefined, so the checks of aliyun and baidu, which need a `signIn` from it, are
  // not run in these tests.
  const sources = { of: vi.fn() };
  const { network } = host;
  availability = new MediaSourceAvailabilityService(repository, mediaApi, network, webDav, sources);
  sendAccountCopies(repository, mediaApi);
  removal = new SourceRemoval({ repository, events: new AppEventBus(), stopScans });
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

/**
 * A renewed 115 login comes in two layers: code 200 outside, state 1 and code 0 inside, and the
 * token within that. guangya has its token directly under the first `data`, so this shape is
 * refused for it.
 */
const renewal = (inner: object) => ({
  body: { code: 200, data: { state: 1, code: 0, data: inner } },
});
const token = { access_token: 'new', refresh_token: 'r2', expires_in: 60 };
/**
 * The path follows from the type, so film('nfs', 'n') becomes 'nfs/a.mkv'. Without a connection id
 * it is the film of a drive, which is removed by type.
 */
const film = (scraperType: string, connectionId: string | null = null) =>
  ScraperMediaEntity.create({
    path: `${scraperType}/a.mkv`,
    mediaType: 'movie',
    scraperType,
    connectionId,
  });
const connected = async (type: string) => sourceKind(type)!.connected(repository);

async function connectAll(): Promise<void> {
  const row = { name: 'Anna', username: 'anna', password: 'pw', createdAt: 5 };
  const server = {
    ...row,
    scheme: 'https',
    host: 'nas',
    port: 8096,
    accessToken: 't',
    userId: 'u',
  };
  await repository.saveSmbConnection(
    SmbConnectionEntity.create({ ...row, id: 's', ip: 'nas', domain: 'home', sharePath: 'films' }),
  );
  await repository.saveNfsConnection(
    NfsConnectionEntity.create({ name: 'n', createdAt: 5, id: 'n', ip: 'nas', sharePath: '/srv' }),
  );
  await repository.saveWebDavConnection(
    WebDavConnection.create({ ...row, id: 'w', url: 'http://nas/dav', path: '/films' }),
  );
  await repository.saveEmbyConnection(EmbyConnectionEntity.create({ ...server, id: 'e' }));
  await repository.saveJellyfinConnection(EmbyConnectionEntity.create({ ...server, id: 'j' }));
  await repository.saveFlybullConnection(EmbyConnectionEntity.create({ ...server, id: 'f' }));
  // A login alone makes a drive connected, but its backup() yields null without an app user id, so
  // both are stored. The ids become 'u115', 'ubaidu' and so on.
  for (const type of ['115', '123', 'aliyun', 'baidu', 'guangya'] as const) {
    await repository.driveLogin(type).save('access', 'refresh', 7200);
    await AppUserIdManager.setAppUserIdByType(type, `u${type}`);
  }
}

test('what the backend keeps of a source is enough to connect it on another phone', async () => {
  await connectAll();
  // The phone itself has no `restore` and drops out here.
  for (const kind of sourceKinds.filter(({ restore }) => restore)) {
    const [source] = await kind.connected(repository);
    const kept = (await source!.backup!())!;
    expect(kept).toMatchObject({ type: kind.type, accountName: expect.stringMatching(/./) });
    // One millisecond ahead, so that the list counts as newer than the logins just saved; a drive
    // whose login is as new as the list would keep its own and skip the restoring.
    const account = { ...kept, config: JSON.parse(kept.configInfo!), listedAt: Date.now() + 1 };
    // The first restore meets the same source still connected, so nothing is new.
    expect(await kind.restore!(repository, account)).toMatchObject({
      isNew: false,
      isUsable: true,
    });

    // Removal by id stands for a removal on another device, which is why no deleteResource request
    // may show up at the end.
    await removal.removeConnectionById(kind.type, source!.id);
    // A drive is new only if the kept id differs from the phone's own; with the old id still
    // stored, the restore below would report isNew false.
    await AppUserIdManager.clearAppUserIdByType(kind.type);
    expect([kind.type, await kind.connected(repository)]).toEqual([kind.type, []]);
    expect(await kind.restore!(repository, account)).toMatchObject({ isNew: true, isUsable: true });
    const [restored] = await kind.connected(repository);
    // Equality holds although the row was created anew, because the creation time is not part of
    // what is backed up.
    expect(await restored!.backup!()).toEqual(kept);
  }
  // What other devices have removed is not removed there once more.
  expect(requests.filter(({ url }) => url.includes('deleteResource'))).toEqual([]);
});

test('a drive is asked after at the backend, and takes the new login that comes along', async () => {
  const guangya = { body: { code: 200, data: { token_type: 'Bearer', ...token } } };
  // Null is expected where the backend gives no proper answer (code 500 or status 502), false
  // where it answers with code 200 but without a usable token: no data, state 0, no expiry, or the
  // wrong shape for the drive.
  const cases: ['115' | 'guangya', Reply, boolean | null][] = [
    ['115', renewal(token), true],
    ['115', { body: { code: 500 } }, null],
    ['115', { status: 502 }, null],
    ['115', { body: { code: 200 } }, false],
    ['115', { body: { code: 200, data: { state: 0, code: 4, data: token } } }, false],
    ['115', renewal({ ...token, expires_in: null }), false],
    ['guangya', guangya, true],
    ['guangya', renewal(token), false],
  ];
  for (const [type, reply, expected] of cases) {
    answer = () => reply;
    // Puts the old login back, since an earlier case may have left 'new' behind.
    await repository.driveLogin(type).save('old', 'r1', 60);
    await AppUserIdManager.setAppUserIdByType(type, 'u');
    const [source] = await connected(type);
    const isUsable = await source!.check!(availability);
    const login = await repository.driveLogin(type).get();
    // Only a true outcome may replace the stored token; after false and null alike it is still
    // 'old'. Type and body are compared too, so that a failure names its case.
    expect([type, reply.body, isUsable, login?.accessToken]).toEqual([
      ...[type, reply.body, expected],
      expected ? 'new' : 'old',
    ]);
  }
  // The 115 login is still stored at this point, so the false below comes from the missing app
  // user id, and it comes without a request.
  await AppUserIdManager.clearAppUserIdByType('115');
  // Emptied in place, because the host goes on adding to this same array.
  requests.length = 0;
  expect(await availability.check115()).toBe(false);
  expect(requests).toEqual([]);
});

test('a drive that is removed while it is being checked stays removed', async () => {
  await connectAll();
  let finish = (_: Reply) => {};
  // Holds back the token request alone; the request that reports the removal is answered at once,
  // or remove() could not finish while the check is pending.
  answer = ({ url }) =>
    url.includes('getAccountToken')
      ? new Promise((resolve) => {
          finish = resolve;
        })
      : { body: { code: 200 } };
  const checking = availability.check115();
  // Once the request is out, the check has already read the old login. Removed any earlier, the
  // drive would simply be found missing and the race would not occur.
  await vi.waitFor(() => expect(requests).toHaveLength(1));
  await removal.remove((await connected('115'))[0]!);
  finish(renewal(token));
  // The check still says true, because a token did arrive; what matters is that renew() has not
  // written it back for a login that is gone.
  expect(await checking).toBe(true);
  expect(await connected('115')).toEqual([]);
});

test('a share or server is there when one of its ports takes connections', async () => {
  await connectAll();
  const check = async (type: string) => (await connected(type))[0]!.check!(availability);
  expect([await check('samba'), await check('nfs'), await check('emby')]).toEqual([
    false,
    false,
    false,
  ]);
  // For NFS the first port tried, 2049, stays closed, so its true comes from the second one, 111.
  host.openPorts.add('nas:445').add('nas:111').add('nas:8096');
  expect([await check('samba'), await check('nfs'), await check('emby')]).toEqual([
    true,
    true,
    true,
  ]);
  expect(await availability.checkTcpHost('', [445])).toBe(false);
});

test('a WebDAV server that takes too long is not there', async () => {
  await connectAll();
  const [source] = await connected('webdav');
  isWebDavThere = Promise.resolve(true);
  expect(await source!.check!(availability)).toBe(true);
  // Fake timers must be in place before the check starts, or its limit would run on the real
  // clock.
  vi.useFakeTimers();
  // A promise that never settles leaves the time limit as the only possible end of the race.
  isWebDavThere = new Promise(() => {});
  const isUsable = source!.check!(availability);
  // Exactly the limit of 8000 ms. The check sets its timer before it first waits, so the clock can
  // be advanced without awaiting anything in between.
  vi.advanceTimersByTime(8000);
  vi.useRealTimers();
  expect(await isUsable).toBe(false);
});

test('a source goes with its films and songs, and its scan ends', async () => {
  await connectAll();
  const song = { title: '海', scraperType: 'samba', connectionId: 's' };
  await repository.insertScraperMusicList([
    ScraperMusicEntity.create({ ...song, path: 'samba://s/a.mp3' }),
    ScraperMusicEntity.create({ ...song, path: 'samba://t/a.mp3', connectionId: 't' }),
    ScraperMusicEntity.create({ ...song, path: 'baidu://a.mp3', scraperType: 'baidu' }),
  ]);
  await repository.saveScraperMediaEntityList([
    film('samba', 's'),
    film('nfs', 'n'),
    film('baidu'),
  ]);
  // remove() acts for the user and tells the backend; removeConnectionById() on the next line does
  // not. Hence the single request expected below, for samba.
  await removal.remove((await connected('samba'))[0]!);
  await removal.removeConnectionById('baidu', 'ubaidu');
  expect((await repository.getAllScraperMedia()).map(({ path }) => path)).toEqual(['nfs/a.mkv']);
  const songs = await repository.getAllScraperMusic(-1);
  expect(songs.map(({ path }) => path)).toEqual(['samba://t/a.mp3']);
  // A drive has no connection id, so its scan is stopped with an empty one, although 'ubaidu' was
  // given for the removal.
  expect(stopScans.mock.calls).toEqual([
    ['samba', 's'],
    ['baidu', ''],
  ]);
  expect(requests.map(({ url }) => url)).toEqual([
    expect.stringContaining('deleteResourceLibraryAccount?appUserId=s&type=samba'),
  ]);
});

test('without the backend some drives go at once, and it hears of them later', async () => {
  await connectAll();
  const [drive] = await connected('115');
  const kept = (await drive!.backup!())!;
  const account = { ...kept, config: JSON.parse(kept.configInfo!), listedAt: Date.now() };
  answer = () => {
    throw new Error('no network');
  };
  // 115 has a `removedAlone` text and goes despite the error; baidu has none, so its removal is
  // rejected and its login stays.
  await removal.remove(drive!);
  await expect(removal.remove((await connected('baidu'))[0]!)).rejects.toThrow();
  expect([await connected('115'), (await connected('baidu')).length]).toEqual([[], 1]);

  // The next start, before the backend has heard of it.
  expect(await drive!.kind.restore!(repository, account)).toBeNull();
  answer = () => ({ body: { code: 200 } });
  // Opening the outbox sends the removal that could not be delivered before.
  await repository.outbox.open();
  expect(requests.at(-1)!.url).toContain('deleteResourceLibraryAccount?appUserId=u115&type=115');
  // A list from before does not bring it back, but another phone of the user may.
  expect(await drive!.kind.restore!(repository, account)).toBeNull();
  // Listed after the removal, so the account counts as connected again elsewhere; the same copy
  // with the earlier time was refused just above.
  const later = { ...account, listedAt: Date.now() + 1 };
  expect(await drive!.kind.restore!(repository, later)).toMatchObject({ isUsable: true });
});
