/*
 * Plays logins and log-outs of two users through UserSessions, on a test host with a database in
 * memory and scripted answers. Chosen answers are held back, so that a test can let one arrive
 * after the user has changed. The services are reached through locator, as they are replaced with
 * every session.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { locator } from '../app/locator';
import { testSettings } from '../backend/backend-fixture';
import { CurrentUser } from '../backend/current-user';
import { HeldLogin } from '../backend/held-login';
import { userInfo } from '../backend/user-info';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { connectTestHost, type Reply, type SentRequest } from '../base/http/http-fixture';
import { DatabaseRepository } from '../database/database-repository';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { openAppDatabase } from '../database/open-app-database';
import { memoryDatabaseDoor } from '../database/testing/memory-database-door';
import { logcatd } from '../host/log';
import type { MemoryHost } from '../host/memory-host';
import { LibraryStore } from '../library/library-store';
import { ScraperService } from '../scanner/scraper-service';
import { MadeUpSource, madeUpEntry } from '../sources/testing/made-up-source';
import { UserSessions } from './session';

const alice = userInfo({ userId: '1', userName: 'alice' });
const bob = userInfo({ userId: '2', userName: 'bob' });

/** Requests whose path ends so wait until the test answers them. */
const heldPaths = ['consumerUserDetailId', 'refreshToken', 'scraperMedia'];
/**
 * The last part of the path leads to the function that answers the waiting request; a second
 * request to the same path takes the place of the first.
 */
let held: Map<string, (reply: Reply) => void>;
let host: MemoryHost;
let requests: SentRequest[];
let log: string[];
let sessions: UserSessions;

beforeEach(async () => {
  held = new Map();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const reply = ({ url }: SentRequest): Reply | Promise<Reply> => {
    // The refusal stands in the body. It makes the client ask for a new token, and that request is
    // then held under refreshToken.
    if (url.includes('/recommend/list')) return { body: { code: 401 } };
    const path = new URL(url).pathname.split('/').at(-1)!;
    if (!heldPaths.includes(path)) return { body: { code: 200 } };
    return new Promise((resolve) => held.set(path, resolve));
  };
  const options = { settings: testSettings, database: memoryDatabaseDoor() };
  ({ host, requests, log } = connectTestHost(reply, options));
  sessions = new UserSessions(await openAppDatabase(host));
});

/**
 * Asked for anew each time: every begin and end registers another repository, and a kept one would
 * belong to the closed session.
 */
const repository = () => locator.get(DatabaseRepository);
const film = ScraperMediaEntity.create({ path: 'samba://c/film.mkv', mediaId: 1, mediaType: 'tv' });

async function logIn(user: typeof alice, token: string): Promise<void> {
  const login = { accessToken: token, refreshToken: `refresh ${token}`, expiresIn: 7200 };
  await sessions.begin(user, new HeldLogin(login));
}

test('who logs in finds nothing of the last user, whatever was still under way', async () => {
  await logIn(alice, 'a');
  await repository().saveScraperMediaEntityList([film]);
  await locator.get(LibraryStore).load(true);
  const source = new MadeUpSource({ folders: {} });
  const plain = { source, connectionId: '', basePath: '', collectionId: null } as const;
  const scan = locator
    .get(ScraperService)
    .startScraping({ ...plain, entries: [madeUpEntry('new.mkv')], contentType: 'video' });
  const asked = locator.get(VelmoraApiService).getRecommendList({ deviceType: 'phone' });
  // A rejection that came before the await further down would otherwise count as unhandled and
  // fail the run.
  asked.catch(() => {});
  // Now the nickname, the token renewal and the scan are all waiting. The keys are sorted, so
  // heldPaths has to stay in alphabetical order.
  await expect.poll(() => [...held.keys()].sort()).toEqual(heldPaths);

  await sessions.end();
  await logIn(bob, 'b');
  const sent = requests.length;
  // This answer and the next are for alice and arrive when bob is logged in: film 7 must not get
  // into his library, nor token a2 into the place of his b.
  held.get('scraperMedia')!({
    body: { code: 0, data: [{ path: 'made-up://new.mkv', mediaResult: { id: 7 } }] },
  });
  const renewed = { access_token: 'a2', refresh_token: 'r2', expires_in: 60 };
  held.get('refreshToken')!({ body: { code: 200, data: renewed } });
  await scan;
  await asked.catch(() => {});

  expect(locator.get(CurrentUser).info?.userName).toBe('bob');
  expect((await repository().getToken())?.accessToken).toBe('b');
  expect(await repository().getAllScraperMedia()).toEqual([]);
  expect(locator.get(LibraryStore).media).toEqual([]);
  // A request that was refused for alice must not be sent again in the session of bob.
  expect(requests.slice(sent).filter(({ url }) => url.includes('/recommend/list'))).toEqual([]);
});

test('a name that he gives himself while the old one is still being asked for stays', async () => {
  await logIn(alice, 'a');
  await vi.waitFor(() => expect(held.has('consumerUserDetailId')).toBe(true));
  const user = locator.get(CurrentUser);
  // A new object, since loadNickName tells a change by identity, not by the fields.
  const renamed = { ...user.info!, nickName: 'new' };
  user.info = renamed;
  held.get('consumerUserDetailId')!({ body: { code: 200, data: { nickName: 'old' } } });
  // Gives the answer time to run through loadNickName; without it the next line would hold even if
  // the old name were about to be written.
  await new Promise((resolve) => setTimeout(resolve));
  expect(user.info).toBe(renamed);
});

const traces = {
  emby_home_cache_c1: '{}',
  dominant_color_http: 1,
  media_rating_cache_tv_1: '{}',
  profile_background_image_path: '/documents/profile_images/a.png',
};
const files = ['/documents/profile_images/a.png', '/temporary/upload.zip'];

// Functions, because sessions is set only in beforeEach, after this table is read.
test.each([
  ['his log-out', () => sessions.end()],
  ['the login of somebody else', () => logIn(bob, 'b')],
])('with %s go the logins of outside pages, his picture and the log', async (_, leave) => {
  await logIn(alice, 'a');
  for (const [key, value] of Object.entries(traces)) host.preferenceValues.set(key, value);
  for (const file of files) await host.files.write(file, 'x');
  const webView = vi.fn();
  host.handle('host.web_view', webView);
  log.push('alice has watched a film');
  // It waits to be written.
  logcatd('and another one');
  await leave();
  expect(webView).toHaveBeenCalledExactlyOnceWith('clearData', null);
  // The mark of the owner has to outlast both ways, as the next login is compared with it.
  expect([...host.preferenceValues.keys()]).toEqual(['data_owner']);
  expect([...host.fileContents.keys()]).toEqual([]);
  expect(log.join()).not.toMatch(/a film|another one/);
});

test('only what somebody else would lose is asked about', async () => {
  const loss = async () => {
    const counts = await sessions.lossThrough(bob);
    return counts && Object.values(counts);
  };
  expect(await loss()).toBeNull();
  await logIn(alice, 'a');
  expect(await loss()).toBeNull();
  const files = ['1.mkv', '2.mkv'].map((path) => ScraperMediaEntity.create({ ...film, path }));
  const unknown = ScraperMediaEntity.create({ path: 'unknown.mkv' });
  await repository().saveScraperMediaEntityList([...files, unknown]);
  await repository().save115Token('a', 'r', 1);
  // Three films are stored, but the one without a media id and type is not counted, which leaves
  // 2; the 1 is the login saved by save115Token.
  expect(await loss()).toEqual([2, 0, 0, 1]);
  expect(await sessions.lossThrough(alice)).toBeNull();
});

test('what a log-out leaves is found again by its owner, and by nobody else', async () => {
  await logIn(alice, 'a');
  await repository().insertScraperMusicList([ScraperMusicEntity.create({ path: 'song' })]);
  await sessions.end();
  await logIn(alice, 'a');
  expect(await repository().getAllScraperMusic(-1)).toHaveLength(1);
  // A login that ended without a log-out.
  await logIn(bob, 'b');
  // Here begin itself erases, because the data still belongs to alice. The token of bob is stored
  // after that and so survives.
  expect(await repository().getAllScraperMusic(-1)).toEqual([]);
  expect((await repository().getToken())?.accessToken).toBe('b');
});

test('an app that is killed during a log-out opens without the login; one that could not log out keeps it', async () => {
  await logIn(alice, 'a');
  host.handle('host.web_view', () => Promise.reject(new Error('no web view')));
  await expect(sessions.end()).rejects.toThrow('no web view');
  expect((await repository().getToken())?.accessToken).toBe('a');

  // It never settles, which leaves the log-out standing at this step as if the app had been killed
  // there.
  const erasing = vi.fn(() => new Promise<never>(() => {}));
  host.handle('host.web_view', erasing);
  void sessions.end();
  await vi.waitFor(() => expect(erasing).toHaveBeenCalled());
  expect(await repository().getToken()).toBeNull();
});
