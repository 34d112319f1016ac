/*
 * Tests the states behind the playlist pages and the queue's sheet without drawing anything. The
 * real playlists service runs on a fake api, so a test sets what the backend answers and then
 * checks the state, the toast or the requests made. The constructors start loading by themselves,
 * which is why the tests wait for `isLoading` to fall before they go on.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { UserMusicCollectionDetailVo } from '../../backend/music-collections';
import { Scope } from '../../base/scope';
import { createPlaylists } from '../../collections/kinds';
import { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { PlaylistSheetState } from '../queue/playlist-sheet-state';
import { PlaylistDetail } from './playlist-detail-page';
import { PlaylistList } from './playlist-list-page';
import { toRows, toVos } from './playlist-order-page';

/**
 * A successful envelope unless told otherwise: `data` is spread last, so a test can override
 * `success` or `msg`.
 */
const answer = (data: object = {}) => ({ data: { success: true, code: 200, msg: null, ...data } });
const api = {
  getMusicCollectionList: vi.fn(),
  getMusicCollectionPage: vi.fn(),
  addMusicCollection: vi.fn(),
  addMusicToCollection: vi.fn(async (_query: object, _songs: object[]) => answer()),
  syncMusicCollections: vi.fn(async () => answer()),
  updateMusicCollection: vi.fn(async () => answer()),
  deleteMusicCollection: vi.fn(async () => answer()),
  removeMusicFromCollection: vi.fn(async (_songs: object[]) => answer()),
};
// Clears the recorded calls but not the answers: one set with `mockResolvedValue` outlives its
// test, so each test sets those it depends on.
beforeEach(() => void vi.clearAllMocks());

/**
 * The index fills several fields at once: a has no `musicId` and is the older song, b has 1 and is
 * the newer. Both the null id and the sort order are checked with them.
 */
const songs = ['a', 'b'].map((path, index) =>
  ScraperMusicEntity.create({ path, title: path, musicId: index || null, createdAt: index }),
);
const store = {
  load: async () => {},
  find: (path: string) => songs.find((song) => song.path === path) ?? null,
};
/**
 * The spreads go from left to right, so `values` overrides the defaults before it.
 */
const playlist = (collectionId: number | null, values = {}): UserMusicCollectionDetailVo => ({
  ...{ collectionId, name: `歌单${collectionId}`, desc: '说明', imageUrl: 'http://x' },
  ...{ sort: 0, status: 1, count: null, musicList: null, ...values },
});

async function openList(toAdd: ScraperMusicEntity[] | null = songs) {
  const close = vi.fn();
  const services = { lists: createPlaylists(api as never), store } as never;
  const state = new PlaylistList(services, toAdd, close);
  await vi.waitFor(() => expect(state.isLoading).toBe(false));
  return { state, close };
}

test('songs go into each ticked playlist, until one refuses', async () => {
  const lists = [playlist(3, { sort: 2 }), playlist(5), playlist(8, { status: 0 })];
  api.getMusicCollectionList.mockResolvedValue(answer({ data: lists }));
  const { state, close } = await openList();
  // Playlist 8 is switched off and does not appear; 5 has sort 0 and so comes before 3 with sort
  // 2.
  expect(state.playlists.map(({ collectionId }) => collectionId)).toEqual([5, 3]);
  // Ticked against the order shown, so that the first request going to 3 proves that the order of
  // ticking counts.
  state.toggle(3);
  state.toggle(5);
  // The first answer is for playlist 3, the second for 5.
  api.addMusicToCollection
    .mockResolvedValueOnce(answer())
    .mockResolvedValueOnce(answer({ success: false, code: 500, msg: '已满' }));
  await state.addToTicked();
  // The missing id of a stays null, while the number of b is sent as text.
  expect(api.addMusicToCollection.mock.calls[0]).toEqual([
    { collectionId: 3 },
    [
      { collectionId: 3, musicId: null, path: 'a' },
      { collectionId: 3, musicId: '1', path: 'b' },
    ],
  ]);
  // The toast carries the backend's own message, and the page has not been closed.
  expect([dialogHost.toast?.text, close.mock.calls]).toEqual(['已满', []]);
  // The two single answers are used up, so the fake's default success now holds for both
  // playlists.
  await state.addToTicked();
  expect(close).toHaveBeenCalledWith(true);
});

test('a new playlist without an id has taken no songs', async () => {
  api.getMusicCollectionList.mockResolvedValue(answer({ data: [] }));
  const { state, close } = await openList();
  // Success without an id: the state throws while it has songs to add, which shows as a failed
  // creation.
  api.addMusicCollection.mockResolvedValueOnce(answer({ data: null }));
  await state.create('夜路');
  expect(dialogHost.toast?.text).toMatch(/^Create failed/);
  expect(close).not.toHaveBeenCalled();
  api.addMusicCollection.mockResolvedValueOnce(answer({ data: { id: 9 } }));
  await state.create('夜路');
  expect(close).toHaveBeenCalledWith(true);
});

test('a playlist shows what is on the phone, and loses every entry of a song', async () => {
  const entry = (path: string | null) => ({ collectionId: 3, musicId: null, path });
  const page = (records: object[]) => answer({ data: { records, pages: 2 } });
  // The first load reads two pages, as `pages` says. The empty answer after them serves the reload
  // that follows the removal.
  api.getMusicCollectionPage
    .mockResolvedValueOnce(page([entry('a'), entry('gone'), entry(null)]))
    .mockResolvedValueOnce(page([entry('b'), entry('a')]))
    .mockResolvedValue(page([]));
  const lists = createPlaylists(api as never);
  const services = { lists, store } as never;
  const state = new PlaylistDetail(playlist(3), services, new Scope(), vi.fn());
  await vi.waitFor(() => expect(state.isLoading).toBe(false));
  // The unknown path and the null one have no song in the store. The rest, a, b, a, is sorted by
  // newest first, which puts b in front and keeps both entries of a.
  expect(state.songs.map(({ path }) => path)).toEqual(['b', 'a', 'a']);
  await state.removeSong(songs[0]!);
  expect(api.removeMusicFromCollection).toHaveBeenCalledWith([entry('a'), entry('a')]);
  expect(state.songs).toEqual([]);

  // Another page gives it a song.
  api.getMusicCollectionList.mockResolvedValue(answer({ data: [playlist(3)] }));
  api.getMusicCollectionPage.mockResolvedValue(answer({ data: { records: [entry('b')] } }));
  // The song goes in through the shared service and not through `state`, so the page has to notice
  // it by its own reaction.
  await lists.add(3, [entry('b')]);
  await vi.waitFor(() => expect(state.songs).toEqual([songs[1]]));

  // A reload that fails must keep the songs of the last good one instead of emptying the page.
  api.getMusicCollectionPage.mockRejectedValue(new Error('offline'));
  await state.load();
  expect(state.songs).toEqual([songs[1]]);
});

test('in the sheet, a playlist whose songs do not come shows those that its list names', async () => {
  const musicList = [{ collectionId: 3, musicId: null, path: 'a' }];
  api.getMusicCollectionList.mockResolvedValue(answer({ data: [playlist(3, { musicList })] }));
  // With the entries out of reach, the `musicList` of the playlist is the only source left for
  // song a.
  api.getMusicCollectionPage.mockRejectedValue(new Error('offline'));
  const lists = createPlaylists(api as never);
  const state = new PlaylistSheetState({ lists, store }, new Scope());
  await vi.waitFor(() => expect(state.isLoading).toBe(false));
  // Tab 0 is the queue, so 1 is the first playlist.
  state.selectTab(1);
  await vi.waitFor(() => expect(state.contents?.songs).toEqual([songs[0]]));
});

test('the order page changes order and switch, and nothing else', () => {
  // Playlist 5 has sort 0 and moves ahead of 3 with sort 4. The missing name must come back as
  // null, although its row shows a substitute.
  const rows = toRows([playlist(3, { sort: 4, name: null }), playlist(5, { status: 0 })]);
  expect(toVos(rows)).toEqual([
    { id: 5, name: '歌单5', desc: '说明', imageUrl: 'http://x', sort: 0, status: 0 },
    { id: 3, name: null, desc: '说明', imageUrl: 'http://x', sort: 1, status: 1 },
  ]);
});
