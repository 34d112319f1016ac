import { afterEach, expect, test, vi } from 'vitest';
import { connectTestHost } from '../base/http/http-fixture';
import { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { EmbyRepositoryImpl } from './emby-repository-impl';
import { ItemQuery } from './item-query';
import { login, startMediaServer } from './testing/server-fixture';

const kinds = ['emby', 'jellyfin', 'flybull'] as const;

// Runs after a failed test too, so fake timers never leak into the next one.
afterEach(() => void vi.useRealTimers());

test.each(kinds)('%s: libraries, lists, seasons, search and genres', async (kind) => {
  const { repository, connection } = await startMediaServer(kind);
  const { Items: views } = await repository.getViews(connection);
  expect(views.map(({ Name }) => Name)).toEqual(['电影', 'Classics', '纪录片', '剧集']);
  // Takes the libraries by position; Classics, the second, is skipped.
  const [films, , empty, shows] = views.map(({ Id }) => Id!);
  const { Items: genres } = await repository.getGenres(connection, films!);
  const query = (parentId: string, page: number, genreIds = '') =>
    ItemQuery.normal({
      ...{ parentId, page, genreIds, mediaType: 'movie', filters: '' },
      ...{ sortBy: 'ProductionYear', sortOrder: 'Descending' as const },
    });
  // Pages count from 0 and are requested together. Of 250 films, the last page holds 250 - 2 * 100
  // = 50, while the total stays the same on each page.
  const sizes = [0, 1, 2].map(async (page) => {
    const { Items, TotalRecordCount } = await repository.getItem(connection, query(films!, page));
    return [Items.length, TotalRecordCount];
  });
  expect(await Promise.all(sizes)).toEqual([
    [100, 250],
    [100, 250],
    [50, 250],
  ]);
  expect((await repository.getItem(connection, query(empty!, 0))).Items).toEqual([]);
  const some = await repository.getItem(connection, query(films!, 0, genres[0]!.Id!));
  expect(some.TotalRecordCount).toBeLessThan(250);
  expect(some.Items[0]).toMatchObject({ IsFolder: false, ProductionYear: expect.any(Number) });

  const [series] = await repository.getLatestMedia(connection, 'Series', shows!);
  const [season] = await repository.getSeasons(connection, series!.Id!);
  const episodes = await repository.getEpisodes(connection, season!.Id!, series!.Id!);
  // Unlike films, episodes come complete from a single call.
  expect(episodes).toHaveLength(1000);
  expect(episodes[1]).toMatchObject({ IndexNumber: 2, SeriesId: series!.Id });
  const found = await repository.searchMedia(connection, 'Movie', { searchTerm: '远星' });
  expect(found.Items).toHaveLength(3);
  // A prefix must match the start of the name, where searchTerm above is a search.
  const begins = await repository.searchMedia(connection, 'Series', { namePrefix: '雾' });
  expect(begins.Items.map(({ Name }) => Name)).toEqual(['雾港来信']);
});

test.each(kinds)('%s: a favourite is marked and unmarked, a position cleared', async (kind) => {
  const { repository, connection } = await startMediaServer(kind);
  const { Items } = await repository.getResumeMedia(connection);
  const id = Items[0]!.Id!;
  expect(await repository.isFavorite(connection, id)).toBe(false);
  await repository.toggleFavorite(connection, id, true);
  expect(await repository.isFavorite(connection, id)).toBe(true);
  await repository.toggleFavorite(connection, id, false);
  expect(await repository.isFavorite(connection, id)).toBe(false);

  // Notes a position first, so that the 0 below shows the clearing and not just an empty store.
  repository.positions.stop(connection, id, 5000);
  await repository.clearPosition(connection, id);
  expect(repository.positions.resume(connection, id, null)).toBe(0);
  const rest = await repository.getResumeMedia(connection);
  // Only the cleared item leaves the list; the others keep their order.
  expect(rest.Items.map(({ Id }) => Id)).toEqual(Items.slice(1).map(({ Id }) => Id));
});

test.each([
  ['emby', '/emby', 'Emby', 'x-emby-authorization'],
  ['jellyfin', '', 'MediaBrowser', undefined],
] as const)('%s is asked in its own way', async (kind, root, scheme, second) => {
  // The model name has Chinese characters, quotes and a comma, all of which could upset a header
  // made of quoted, comma-separated parts.
  const { repository, connection, control } = await startMediaServer(kind, {
    model: '小米 "Pro", 14',
  });
  await repository.getItem(connection, ItemQuery.favorites('series'));
  const [asked] = await control.requests({ path: `${root}/Users/${connection.userId}/Items` });
  const { headers, query } = asked!;
  // For Emby each such character becomes a space, runs of spaces shrink to one and the ends are
  // trimmed. Jellyfin gets them percent-encoded, with plain spaces kept.
  const device = kind === 'emby' ? 'Pro 14' : '%E5%B0%8F%E7%B1%B3 %22Pro%22%2C 14';
  // Stops at DeviceId, whose value is a hash; the end of the header is matched separately.
  const begin = `${scheme} UserId="${connection.userId}", Client="Android", Device="${device}", DeviceId="`;
  expect(headers.authorization?.slice(0, begin.length)).toBe(begin);
  expect(headers.authorization).toMatch(
    new RegExp(`Version="2.1.0", Token="${connection.accessToken}"$`),
  );
  // Emby gets the same header under a second name. For Jellyfin both sides are undefined, so this
  // line checks nothing there.
  expect(second && headers[second]).toBe(second && headers.authorization);
  // Fixes the order of the parameters as well as their names, and shows that empty ones are sent
  // too.
  expect(query.map(([name]) => name).join()).toBe(
    'Limit,ImageTypeLimit,EnableImageTypes,Recursive,IncludeItemTypes,StartIndex,ParentId,GenreIds,SortBy,Fields,SortOrder,EnableUserData,Filters',
  );
  expect(Object.fromEntries(query)).toMatchObject({
    IncludeItemTypes: 'Series',
    StartIndex: '0',
    ParentId: '',
    Filters: 'IsFavorite',
  });
});

test('a wrong login, a revoked token and a missing one are told in words', async () => {
  const { repository, connection, place, control } = await startMediaServer('jellyfin');
  const logIn = (username: string, password: string) =>
    repository.logIn(place, { username, password });
  await expect(logIn('anna', 'x')).rejects.toThrow('用户名密码认证失败: HTTP 401');
  // Counted after the wrong password, which does reach the server.
  const before = (await control.requests()).length;
  await expect(logIn('', 'x')).rejects.toThrow('请输入用户名');
  await expect(repository.getViews({ ...connection, accessToken: null })).rejects.toThrow(
    '登录已失效',
  );
  // The empty user name and the missing token were both refused before any request went out.
  expect(await control.requests()).toHaveLength(before);
  await control.setFault({ path: '/System/Info/Public', status: 500 });
  await expect(logIn('anna', 'geheim')).rejects.toThrow('无法获取系统信息: HTTP 500');
  // The login itself went through, and ended the one before.
  await expect(repository.getViews(connection)).rejects.toThrow('登录已失效');
});

test('one server under two addresses has two logins that leave each other alone', async () => {
  const { repository, connection, place } = await startMediaServer('jellyfin');
  // The device id in the header is hashed from the phone's id and the server's address, so
  // localhost counts as another device and the first login survives.
  await repository.logIn({ ...place, host: 'localhost' }, login);
  expect((await repository.getViews(connection)).Items).toHaveLength(4);
});

/**
 * Made by hand, without a login, for the tests below that script the answers themselves.
 */
const connection = EmbyConnectionEntity.create({
  ...{ id: 'c', name: 'c', scheme: 'http', host: 'den', port: 8096, createdAt: 1 },
  ...{ userId: 'u', accessToken: 'secret' },
});

// The two flags say whether the favourite request and the playback request follow. Another port or
// scheme on the same host is fine for both; a different host is accepted only for playback, and
// only over https.
test.each([
  ['another port', 'http://den:9000/emby/x', true, true],
  ['https', 'https://den/emby/x', true, true],
  ['another host', 'http://relay.test/x', false, false],
  ['another host over https', 'https://relay.test/x', false, true],
])('a redirect to %s', async (_, location, isFollowed, isFollowedForPlaying) => {
  const requests: { url: string; headers?: Record<string, string>; method: string }[] = [];
  const host = new MemoryHost({
    http: (request) => {
      requests.push(request);
      const isFirst = request.url.startsWith('http://den:8096');
      // One body serves both calls, each of which reads its own field.
      const body = new TextEncoder().encode('{"MediaSources":[],"IsFavorite":true}');
      return isFirst ? { status: 307, headers: { location } } : { status: 200, body };
    },
  });
  // Without device details the header falls back to its fixed name and id.
  host.handle('host.device', () => ({}));
  setHost(host);
  const repository = new EmbyRepositoryImpl(host.device);
  // Reports whether a second request was made, which is how a followed redirect shows here.
  const follows = async (ask: Promise<unknown>) => {
    requests.length = 0;
    // A refused redirect may reject; the recorded requests decide, not the result.
    await ask.catch(() => {});
    expect(requests[0]!.url).toContain('http://den:8096/emby/');
    if (requests.length === 1) return false;
    // A followed request must stay a POST and carry the same headers.
    expect(requests[1]).toMatchObject({ method: 'POST', headers: requests[0]!.headers });
    // The locations have no query, so the one from the first request has to be carried over.
    expect(new URL(requests[1]!.url).search).toBe(new URL(requests[0]!.url).search);
    return true;
  };
  expect(await follows(repository.toggleFavorite(connection, 'a/b', true))).toBe(isFollowed);
  expect(await follows(repository.getPlaybackInfo(connection, 'a/b'))).toBe(isFollowedForPlaying);
});

test('a Feiniu server behind a relay is found where it answers; one that only lets in is refused', async () => {
  // Decides which addresses the relay answers; the rest get 404. It is changed halfway through the
  // test.
  let passedOn = /./;
  const host = new MemoryHost({
    http: ({ url }) => {
      // An address already on the relay is left unchanged by replace, so it gets an answer and not
      // another redirect.
      const location = url.replace('http://den:8096', 'https://relay.test');
      if (location !== url) return { status: 307, headers: { location } };
      const answer = { User: { Id: 'u' }, AccessToken: 'secret', Items: [] };
      const status = passedOn.test(url) ? 200 : 404;
      return { status, body: new TextEncoder().encode(JSON.stringify(answer)) };
    },
  });
  host.handle('host.device', () => ({}));
  setHost(host);
  const repository = new EmbyRepositoryImpl(host.device);
  const feiniu = { ...connection, serviceType: 'flybull' };
  await repository.logIn(feiniu, login);
  // Not awaited: the login has already stored both the relay's address and the header that
  // pictures need.
  expect(repository.itemImage(feiniu, 'i')).toMatchObject({
    url: 'https://relay.test:443/emby/Items/i/Images/Primary',
    headers: { Authorization: expect.stringContaining('Token="secret"') },
  });
  // Now only the login call itself gets through, so logging in must fail on what it asks
  // afterwards.
  passedOn = /AuthenticateByName/;
  await expect(repository.logIn(feiniu, login)).rejects.toThrow();
});

test('a server that never answers counts as out of reach after three seconds', async () => {
  vi.useFakeTimers();
  // Only the host called up answers; the promise for any other never settles.
  const { host } = connectTestHost(({ url }) =>
    url.includes('//up') ? { body: { ServerName: 'up' } } : new Promise(() => {}),
  );
  host.handle('host.device', () => ({}));
  const repository = new EmbyRepositoryImpl(host.device);
  const dead = { scheme: 'http', host: 'dead', port: 1 };
  expect(await repository.anyReachable([])).toBe(false);
  // One server that answers is enough, and the silent one does not hold up the result: the fake
  // clock has not moved yet.
  expect(await repository.anyReachable([dead, { ...dead, host: 'up' }])).toBe(true);
  // Awaiting here would hang, because the clock moves only on the next line.
  const answer = repository.anyReachable([dead, dead]);
  await vi.advanceTimersByTimeAsync(3000);
  expect(await answer).toBe(false);
});
