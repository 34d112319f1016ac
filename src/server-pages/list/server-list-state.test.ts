/*
 * Tests the paged list of one library against the media server fixture: how pages add up, where
 * they end, and how order, filters and failures act on them. The libraries have known sizes and
 * the first page brings 100 items, so the counts show which pages were asked for. Each state loads
 * its first page by itself, which is why the tests wait for isLoading before they go on.
 */
import { when } from 'mobx';
import { expect, test, vi } from 'vitest';
import { Scope } from '../../base/scope';
import { startMediaServer } from '../../media-servers/testing/server-fixture';
import { ServerListState } from './server-list-state';
import { yearsOf } from './years';

async function openList(library: string, mediaType = 'movie') {
  const server = await startMediaServer('emby');
  const { connection, repository: servers } = server;
  const { Items } = await servers.getViews(connection);
  // The library is found by its name, since a list is opened by the id of its library.
  const parentId = Items.find(({ Name }) => Name === library)!.Id!;
  const args = { connectionId: 'emby', serviceType: 'emby' as const, parentId, mediaType };
  const repository = { getMediaServerConnection: async () => connection };
  const open = () =>
    new ServerListState(
      { repository, servers },
      { args: { ...args, title: library }, scope: new Scope(), close() {} },
    );
  return { ...server, servers, open };
}

test('a library comes page by page, each item once', async () => {
  const { open, control } = await openList('电影');
  const state = open();
  await when(() => !state.isLoading);
  // The first call sets isLoadingMore before it waits, so the second returns at once: 100 + 100
  // makes 200, not 300.
  await Promise.all([state.loadMore(), state.loadMore()]);
  expect(state.items).toHaveLength(200);
  await control.setFault({ path: '/emby/Users/*', status: 500, times: 1 });
  await state.loadMore();
  // A failed page keeps the items and the page number, so the next call asks for the same page
  // again.
  expect([state.items.length, state.hasMoreFailed, state.hasMore]).toEqual([200, true, true]);
  await state.loadMore();
  // The retry has brought the last 50 of 250, which is less than a page, so this call finds
  // hasMore false and returns.
  await state.loadMore();
  expect([state.hasMore, new Set(state.items.map(({ id }) => id)).size]).toEqual([false, 250]);
});

test.each([
  ['Classics', [100, true], [100, false]],
  ['纪录片', [0, false], [0, false]],
])('%s ends where it should', async (library, first, last) => {
  // Classics has exactly 100 items: its full first page promises more, and the empty second one
  // ends it. A library without items ends with the first page.
  const state = (await openList(library)).open();
  await when(() => !state.isLoading);
  expect([state.items.length, state.hasMore]).toEqual(first);
  await state.loadMore();
  expect([state.items.length, state.hasMore]).toEqual(last);
});

test('an old order that answers late changes nothing, and a failure can be tried again', async () => {
  const { open, servers, control } = await openList('电影');
  const answers: (() => void)[] = [];
  // Bound before the spy is set, so the mock below can still reach the real method.
  const getItem = servers.getItem.bind(servers);
  const slowly = vi.spyOn(servers, 'getItem').mockImplementation(async (...asked) => {
    const answer = await getItem(...asked);
    // The real answer is there, but it is held back until the test calls the stored function,
    // which lets it choose the order of the answers.
    await new Promise<void>((resolve) => answers.push(resolve));
    return answer;
  });
  const state = open();
  await expect.poll(() => answers.length).toBe(1);
  state.chooseOrder('CommunityRating,Descending');
  await expect.poll(() => answers.length).toBe(2);
  // The newer request is let go first, the older one after the list has been shown.
  answers[1]!();
  await when(() => !state.isLoading);
  answers[0]!();
  const ratings = state.items.map(({ rating }) => rating!);
  // toSorted gives a copy, so the list is compared with its own sorted form.
  expect(ratings).toEqual(ratings.toSorted((one, other) => other - one));

  slowly.mockRestore();
  const other = open();
  await when(() => !other.isLoading);
  await control.setFault({ path: '/emby/Users/*', status: 500, times: 1 });
  await other.load();
  expect(other.failure).toBe('加载失败: 服务器返回 500');
  await other.load();
  expect([other.failure, other.items.length]).toEqual([null, 100]);
});

test('genres and years narrow the list, also after a server that was away at first', async () => {
  const { open, control } = await openList('电影');
  // Without a count of times the fault stays until it is cleared, so the genres cannot be had at
  // first either.
  await control.setFault({ path: '/emby/*', status: 503 });
  const state = open();
  await when(() => state.failure !== null);
  await control.clearFaults();
  await state.load();
  // The genres come apart from the page, so the end of load() does not mean that they are there.
  await when(() => state.genres.length > 0);
  state.chosenGenres.toggle(state.genres[0]!.Id!);
  state.chosenYears.toggle('1980S');
  await state.load();
  expect(state.items.length).toBeGreaterThan(0);
  expect(state.items.length).toBeLessThan(100);
  expect(state.items.every(({ year }) => year.startsWith('198'))).toBe(true);
  // 2025 also lies within 2020 to 2029, so of 11 years 10 remain.
  expect(yearsOf(['2025', '2020S']).split(',')).toHaveLength(10);
});
