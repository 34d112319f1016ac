/*
 * Runs the states of the home page, the favourites and the search against a media server fixture
 * whose faults each test sets. Every test opens its own server, and the pages opened on it share
 * one connection and one close mock. Since the states start loading in their constructors, the
 * tests wait with when or poll for what they expect instead of awaiting a call.
 */
import { when } from 'mobx';
import { expect, test, vi } from 'vitest';
import { Scope } from '../../base/scope';
import { startMediaServer } from '../../media-servers/testing/server-fixture';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { ServerSearchState } from '../search/server-search-state';
import { EmbyHomeCacheHelper } from './emby-home-cache-helper';
import { ServerFavorites } from './server-favorites';
import { ServerHomeState } from './server-home-state';

async function openServer() {
  const server = await startMediaServer('flybull');
  const { connection, repository: servers } = server;
  // The repository below reads this at each call, so forget() affects pages opened before it as
  // well as later ones.
  let isKnown = true;
  const close = vi.fn();
  const services = {
    repository: { getMediaServerConnection: async () => (isKnown ? connection : null) },
    servers,
  };
  const args = { connectionId: 'flybull', serviceType: 'flybull' as const };
  // Each page gets a scope of its own, while close is shared, so its calls add up over all pages
  // of one test.
  const context = () => ({ args, scope: new Scope(), close });
  return {
    ...server,
    close,
    forget: () => (isKnown = false),
    openHome: () => new ServerHomeState(services, context()),
    openSearch: () => new ServerSearchState(services, context()),
  };
}

test('what was seen last shows while the server is silent, for a day', async () => {
  const { openHome, control, host } = await openServer();
  const first = openHome();
  await when(() => first.latest.length > 0);
  expect(first.latest.map((row) => row.length)).toEqual([20, 20, 0, 11]);
  // The cache is written after latest has been set. Without this wait the second page could look
  // for it too early.
  await expect.poll(() => host.preferenceValues.has('emby_home_cache_flybull')).toBe(true);

  // From here on the server gives no answer, so whatever the next page shows has come from the
  // cache.
  await control.setFault({ path: '/emby/*', noAnswer: true });
  const again = openHome();
  await when(() => !again.isLoading);
  const names = (state: ServerHomeState) =>
    [state.myMedia, state.continueWatching, ...state.latest].map((row) =>
      row.map(({ Name, UserData }) => [Name, UserData?.PlaybackPositionTicks]),
    );
  expect(names(again)).toEqual(names(first));
  // A server of another kind can have the same id.
  const other = { connectionId: 'flybull', serviceType: 'jellyfin' } as const;
  expect(await EmbyHomeCacheHelper.getHomeCache(other)).toBeNull();

  const day = 24 * 60 * 60 * 1000;
  // The argument is worked out while the spy still passes calls on to the real clock, so the
  // frozen time is the present plus one day and one second.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + day + 1000);
  const late = openHome();
  // The connection and any cached content are set in the same action. If isLoading is still true
  // once the connection is there, the cache was not used.
  await when(() => late.connection !== null);
  expect(late.isLoading).toBe(true);
  clock.mockRestore();
});

test('one library that fails has no row; without any answer the page says so', async () => {
  const { openHome, control, connection } = await openServer();
  const user = `/emby/Users/${connection.userId}`;
  await control.setFault({ path: `${user}/Items/Latest`, status: 500, times: 1 });
  const state = openHome();
  await when(() => state.latest.length > 0);
  // Three of the four libraries had items in the counts above, so one refusal among them leaves
  // two filled rows.
  expect(state.latest.filter((row) => row.length > 0)).toHaveLength(2);

  const { openHome: openOther, control: other } = await openServer();
  await other.setFault({ path: '/emby/*', status: 503, times: 1 });
  const failing = openOther();
  await when(() => failing.failure !== null);
  expect(failing.isLoading).toBe(false);
  // The fault was good for one request, so this second try gets its answers and clears the
  // failure.
  await failing.load();
  expect([failing.failure, failing.myMedia.length]).toEqual([null, 4]);
});

test('one kind of favourites that cannot be had hides the other only where there is none', async () => {
  const { repository, connection, control } = await openServer();
  const favorites = new ServerFavorites(repository, new Scope());
  const refused = { path: `/emby/Users/${connection.userId}/Items`, status: 500, times: 1 };
  await control.setFault(refused);
  await favorites.load(connection);
  // One of the two requests met the fault. The other brought items, so no failure is told.
  expect([favorites.items.length > 0, favorites.failure]).toEqual([true, null]);

  const none = async () => ({ Items: [], TotalRecordCount: 0 });
  const getItem = vi.spyOn(repository, 'getItem').mockImplementation(none);
  // Only the first call is rejected. The second falls back to the empty answer, which leaves a
  // refusal and no items.
  getItem.mockRejectedValueOnce(new Error('away'));
  const others = new ServerFavorites(repository, new Scope());
  await others.load(connection);
  expect(others.failure).toBe('away');
});

test('a single character is looked for at the beginning, and the last search wins', async () => {
  const { openSearch, control, forget, close } = await openServer();
  const state = openSearch();
  state.type(' 远 ');
  await state.search();
  expect([state.query, state.movies.length, state.series.length]).toEqual(['远', 3, 0]);
  const asked = (await control.requests()).at(-1)!.query;
  expect(asked.at(-1)).toEqual(['NameStartsWith', '远']);

  await control.setFault({ path: '/emby/Users/*', delay: 300, times: 2 });
  state.type('灯塔');
  const slow = state.search();
  state.type('雾港');
  // The second search starts while the first is under way. Both are awaited, so the first has
  // settled, too, before the results are compared.
  await state.search();
  await slow;
  expect([state.query, state.movies.length, state.series.length]).toEqual(['雾港', 0, 1]);

  forget();
  openSearch();
  await expect.poll(() => close.mock.calls.length).toBe(1);
  // The toast is shown before close is called, so it is there once the poll has passed.
  expect(dialogHost.toasts.at(-1)?.text).toBe('连接信息不存在');
});
