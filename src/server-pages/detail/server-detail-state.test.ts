/*
 * Runs the detail page's state and actions against a test media server, without drawing anything.
 * `openTitle` finds a title and returns an `open` that makes a fresh state with its actions, which
 * starts loading at once. The tests then wait for observable values, make requests fail or hold
 * answers back, and look at the state, the last toast and the calls to the player. Above all they
 * check that answers arriving late or in the wrong order don't replace newer data.
 */
import { when } from 'mobx';
import { expect, test, vi } from 'vitest';
import { AppEventBus, ServerPlaybackStoppedEvent } from '../../app/events';
import { Scope } from '../../base/scope';
import { startMediaServer } from '../../media-servers/testing/server-fixture';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { ServerDetailActions } from './detail-actions';
import { ServerDetailState } from './server-detail-state';

async function openTitle(name: string, type: 'Movie' | 'Series') {
  const server = await startMediaServer('jellyfin');
  const { connection, repository: servers } = server;
  // The first hit is taken, so the name has to find the wanted title first.
  const { Items } = await servers.searchMedia(connection, type, { searchTerm: name });
  const itemId = Items[0]!.Id!;
  const events = new AppEventBus();
  const playEmby = vi.fn(async () => {});
  const open = () => {
    // Stands for the app's visibility events: it never reports a change and returns an empty
    // function for unsubscribing.
    const app = { onVisibility: () => () => {} };
    const services = { servers, player: { playEmby }, events, app };
    const state = new ServerDetailState(services, { itemId, connection }, new Scope());
    return { state, actions: new ServerDetailActions(state, () => {}) };
  };
  return { ...server, servers, itemId, events, playEmby, open };
}
/**
 * The dialog host is shared by the whole file, so only the newest toast says something about the
 * last step.
 */
const lastToast = () => dialogHost.toasts.at(-1)?.text;

test('the chosen version of a film plays, and its position shows when it was left', async () => {
  const { open, playEmby, servers, connection, itemId, events } = await openTitle(
    '远星：启程',
    'Movie',
  );
  const { state, actions } = open();
  await when(() => state.movieVersions.length === 2);
  actions.chooseMovieVersion(1);
  expect(lastToast()).toBe('已切换到: 1080p 导演剪辑版');
  await actions.play();
  // The mock is declared without parameters, hence the detour through unknown to read its first
  // argument.
  const [title] = playEmby.mock.calls[0] as unknown as [{ versions: Map<string, string> }];
  expect(title.versions.get(itemId)).toBe(state.movieVersions[1]!.Id);

  const report = { itemId, mediaSourceId: itemId, playSessionId: 's', position: 9000 };
  // The position is sent in milliseconds and read back in ticks: 9000 × 10,000 = 90,000,000.
  await servers.reportPlaybackStopped(connection, { ...report, duration: 26_000 });
  // The report went to the server past the state, so this event is what makes the page fetch the
  // item again.
  events.fire(new ServerPlaybackStoppedEvent());
  await when(() => state.item?.UserData?.PlaybackPositionTicks === 90_000_000);
});

test('a server that comes back tells of the heart, too, and a late answer brings nothing old', async () => {
  const { open, servers, connection, itemId, control, events } = await openTitle(
    '远星：归航',
    'Movie',
  );
  // Set on the server before the page opens, so the heart can be true later only if the state
  // really asked for it.
  await servers.toggleFavorite(connection, itemId, true);
  await control.setFault({ path: '/Users/*', status: 503 });
  const { state } = open();
  // Waits for both, since the item and the heart are loaded separately and either may finish last.
  await when(() => state.failure !== null && !state.isFavoriteLoading);
  await control.clearFaults();
  await state.load();
  await when(() => state.isFavorite);

  const answers: (() => void)[] = [];
  // Bound before the spy replaces the method; otherwise the mock would call itself.
  const getMedia = servers.getMedia.bind(servers);
  vi.spyOn(servers, 'getMedia').mockImplementation(async (...asked) => {
    // The real answer is fetched first and only then held back, so it keeps the position as it was
    // at the time of asking.
    const answer = await getMedia(...asked);
    await new Promise<void>((resolve) => answers.push(resolve));
    return answer;
  });
  events.fire(new ServerPlaybackStoppedEvent());
  await expect.poll(() => answers.length).toBe(1);
  const report = { itemId, mediaSourceId: itemId, playSessionId: 's', position: 9000 };
  // Comes after the first answer was taken and before the second is asked for, so only the second
  // knows the new position.
  await servers.reportPlaybackStopped(connection, { ...report, duration: 26_000 });
  const latest = state.refresh();
  await expect.poll(() => answers.length).toBe(2);
  // The newer answer is let go first and the older one after it, the order in which stale data
  // would win if the state took whatever came last.
  answers[1]!();
  await latest;
  answers[0]!();
  // One turn of the timer queue lets the older answer run through the state before the check.
  await new Promise((resolve) => setTimeout(resolve));
  expect(state.item?.UserData?.PlaybackPositionTicks).toBe(90_000_000);
});

test('a series begins with its first season; a late season and a failed one are not shown', async () => {
  const { open, servers, control, playEmby } = await openTitle('雾港来信', 'Series');
  const answers = new Map<string, () => void>();
  const getEpisodes = servers.getEpisodes.bind(servers);
  const slowly = vi.spyOn(servers, 'getEpisodes').mockImplementation(async (...asked) => {
    const answer = await getEpisodes(...asked);
    // Keyed by the second argument, so each season or version asked for can be released on its
    // own.
    await new Promise<void>((resolve) => answers.set(asked[1], resolve));
    return answer;
  });
  const { state, actions: early } = open();
  const { seasons } = state;
  await expect.poll(() => answers.size).toBe(1);
  await early.play();
  expect(lastToast()).toBe('正在加载子集，请稍后再试');
  expect([...seasons.seasons.keys()]).toEqual([0, 1, 2]);
  // Season 0 comes first in the map, yet season 1 is chosen; it has two versions.
  expect([seasons.chosenSeason, seasons.seasons.get(1)!.length]).toEqual([1, 2]);
  const second = seasons.choose(2);
  await expect.poll(() => answers.size).toBe(2);
  // A map keeps the order of insertion: the first entry belongs to season 1, the later one to
  // season 2.
  const [first, later] = [...answers.values()];
  later!();
  expect(await second).toBe(true);
  first!();
  await expect.poll(() => seasons.episodes[0]?.ParentIndexNumber).toBe(2);

  // The second page needs answers that aren't held back.
  slowly.mockRestore();
  const { state: other, actions } = open();
  await when(() => other.seasons.episodes.length === 12);
  // Fails one request only, so the same choice can succeed further down.
  await control.setFault({ path: '/Shows/*', status: 500, times: 1 });
  await actions.chooseSeason(2);
  expect([lastToast(), other.seasons.episodes, other.seasons.failure]).toEqual([
    '切换失败',
    [],
    '服务器返回 500',
  ]);
  await actions.play();
  expect(lastToast()).toBe('剧集加载失败: 服务器返回 500');
  expect(playEmby).not.toHaveBeenCalled();
  // Choosing the same season again is not skipped, because the failure left its list empty.
  await actions.chooseSeason(2);
  expect(other.seasons.episodes).toHaveLength(12);
});

test('a season of a thousand episodes asks for a few at a time', async () => {
  const { open, servers } = await openTitle('长夜电台', 'Series');
  let running = 0;
  let most = 0;
  const getMedia = servers.getMedia.bind(servers);
  vi.spyOn(servers, 'getMedia').mockImplementation((...asked) => {
    // Counts up at the call and down when the request settles, so `most` ends as the highest
    // number that ran at once.
    most = Math.max(most, ++running);
    return getMedia(...asked).finally(() => running--);
  });
  const { state } = open();
  // The last episode getting its files is the sign that the loading in portions has reached the
  // end.
  await when(() => Boolean(state.seasons.episodes.at(-1)?.MediaSources));
  expect(state.seasons.episodes).toHaveLength(1000);
  expect(most).toBeLessThanOrEqual(5);
  const asked = vi.mocked(servers.getMedia).mock.calls.length;
  await state.refresh();
  // One more call, not a thousand: a refresh asks for the item itself and leaves the episodes'
  // files as they are.
  expect(vi.mocked(servers.getMedia).mock.calls.length).toBe(asked + 1);
});
