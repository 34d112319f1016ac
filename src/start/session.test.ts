import { beforeEach, expect, test, vi } from 'vitest';
import { locator } from '../app/locator';
import { testSettings } from '../backend/backend-fixture';
import { CurrentUser } from '../backend/current-user';
import { userInfo } from '../backend/user-info';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { connectTestHost, type Reply, type SentRequest } from '../base/http/http-fixture';
import { DatabaseRepository } from '../database/database-repository';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { openAppDatabase } from '../database/open-app-database';
import { memoryDatabaseDoor } from '../database/testing/memory-database-door';
import { LibraryStore } from '../library/library-store';
import { ScraperService } from '../scanner/scraper-service';
import { MadeUpSource, madeUpEntry } from '../sources/testing/made-up-source';
import { UserSessions } from './session';

const alice = userInfo({ userId: '1', userName: 'alice' });
const bob = userInfo({ userId: '2', userName: 'bob' });

/** Requests whose path ends so wait until the test answers them. */
let held: Map<string, (reply: Reply) => void>;
let requests: SentRequest[];
let sessions: UserSessions;

beforeEach(async () => {
  held = new Map();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const reply = ({ url }: SentRequest): Reply | Promise<Reply> => {
    if (url.includes('/recommend/list')) return { body: { code: 401 } };
    const path = new URL(url).pathname.split('/').at(-1)!;
    if (!['scraperMedia', 'refreshToken'].includes(path)) return { body: { code: 200 } };
    return new Promise((resolve) => held.set(path, resolve));
  };
  const options = { settings: testSettings, database: memoryDatabaseDoor() };
  const connected = connectTestHost(reply, options);
  requests = connected.requests;
  sessions = new UserSessions(await openAppDatabase(connected.host));
});

const repository = () => locator.get(DatabaseRepository);
const film = ScraperMediaEntity.create({ path: 'samba://c/film.mkv', mediaId: 1, mediaType: 'tv' });

async function logIn(user: typeof alice, token: string): Promise<void> {
  await repository().saveToken(token, `refresh ${token}`, 7200);
  await sessions.begin(user);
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
  asked.catch(() => {});
  await expect.poll(() => [...held.keys()].sort()).toEqual(['refreshToken', 'scraperMedia']);

  await sessions.end();
  await logIn(bob, 'b');
  const sent = requests.length;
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
  expect(requests.slice(sent).filter(({ url }) => url.includes('/recommend/list'))).toEqual([]);
});

test('what a log-out leaves is found again by its owner, and by nobody else', async () => {
  await logIn(alice, 'a');
  await repository().insertScraperMusicList([ScraperMusicEntity.create({ path: 'song' })]);
  await sessions.end();
  await logIn(alice, 'a');
  expect(await repository().getAllScraperMusic(-1)).toHaveLength(1);
  // A login that ended without a log-out.
  await logIn(bob, 'b');
  expect(await repository().getAllScraperMusic(-1)).toEqual([]);
  expect((await repository().getToken())?.accessToken).toBe('b');
});
