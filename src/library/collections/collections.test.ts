/*
 * Tests the state behind a collection's page with a real LibraryStore, a mocked backend and hearts
 * kept in a set, and then the page's options and the order editor's conversions. The open helper
 * loads the library, builds the services and loads the state; a test prepares the backend's answer
 * or the hearts before calling it. The mocks and the set are shared by the tests, and what is
 * cleared in between is the mocks' recorded calls.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { AppEventBus } from '../../app/events';
import { Scope } from '../../base/scope';
import { createVideoCollections } from '../../collections/kinds';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { FavoriteCubit } from '../favourites/favorite-cubit';
import { LibraryStore } from '../library-store';
import { collectionOrders } from './collection-orders';
import { toConfigs, toVos } from './edit-collection-sort-page';
import { optionsFor } from './user-collection-detail-page';
import { UserCollectionDetailState } from './user-collection-detail-state';

/**
 * The path contains type and id, so film 100 and series 100 share a mediaId but not a path.
 */
const film = (mediaId: number, values: Partial<ScraperMediaEntity> = {}) =>
  ScraperMediaEntity.create({
    path: `local://${values.mediaType ?? 'movie'} ${mediaId}`,
    mediaId,
    mediaType: 'movie',
    ...values,
  });
/**
 * Both have the mediaId 0, so the path is what tells these two files apart.
 */
const unmatched = ['VID_49', 'VID_99'].map((name) =>
  // Some answers name no title by 0.
  ScraperMediaEntity.create({ path: `local://${name}.mp4`, mediaType: 'unknown', mediaId: 0 }),
);
/**
 * Dates, titles and createdAt run in different directions, so that the orders can be told apart.
 * Film c has no date on purpose.
 */
const library = [
  film(100, { title: 'b', releaseDate: '2001', createdAt: 3 }),
  film(100, { mediaType: 'tv', name: 'a', firstAirDate: '1999', createdAt: 2 }),
  film(7, { title: 'c', createdAt: 1 }),
  ...unmatched,
];
const itemOf = ({ mediaId, mediaType, path }: ScraperMediaEntity) => ({
  collectionId: 3,
  mediaId,
  mediaType,
  sourceType: null,
  path,
});
/**
 * An item of the collection that the library has no row for.
 */
const gone = itemOf(film(55));

/**
 * The later spread wins, so a test can turn the success into a refusal by passing its own success,
 * code and msg.
 */
const answer = (data: object = {}) => ({ data: { success: true, code: 200, msg: null, ...data } });
const api = {
  getCollectionList: vi.fn(async () => answer({ data: [] })),
  getCollectionMediaPage: vi.fn(),
  removeCollectionMedia: vi.fn(async (_items: readonly object[]) => answer()),
  syncCollections: vi.fn(async () => answer()),
  deleteCollections: vi.fn(async () => answer()),
};
const liked = new Set<string>();
/**
 * Reads the set at each call, so a heart that is taken away shows at the next load.
 */
const repository = {
  getFavoriteMedia: async () => library.filter(({ path }) => liked.has(path)),
  isFavorite: async (path: string) => liked.has(path),
  deleteFavoriteByMediaPath: async (path: string) => void liked.delete(path),
};
beforeEach(() => void vi.clearAllMocks());

async function open(values: object = {}) {
  const collection = {
    ...{ collectionId: 3, name: '周末', sort: 1, status: 1, type: 'normal', count: 3 },
    mediaList: library.map(itemOf),
    ...values,
  };
  const store = new LibraryStore(async () => library, new AppEventBus(), new Scope());
  // The library's rows have to be there before the state looks up the collection's items among
  // them.
  await store.load();
  const services = {
    collections: createVideoCollections(api as never),
    repository,
    hearts: new FavoriteCubit(repository as never),
    library: store,
  };
  const state = new UserCollectionDetailState(collection, services, new Scope(), () => {});
  await state.load();
  return state;
}
/**
 * Films here carry a title and series a name.
 */
const names = (state: UserCollectionDetailState) => state.media.map((row) => row.title ?? row.name);

test('a collection is read page by page, in each of its orders', async () => {
  // Two pages are announced, so the state has to ask twice; the two queued answers serve those
  // requests in turn.
  const page = (records: object[]) => answer({ data: { records, pages: 2 } });
  api.getCollectionMediaPage
    .mockResolvedValueOnce(page([...library.slice(0, 2).map(itemOf), gone]))
    .mockResolvedValueOnce(page([itemOf(library[2]!)]));
  const state = await open();
  const orders = collectionOrders.map(({ key }) => {
    state.sortKey = key;
    return `${key} ${names(state).join('')}`;
  });
  // The createdAt values are b 3, a 2 and c 1, hence bac from the newest. The undated c is last in
  // year_asc and first in year_desc. The two score orders are left out, as no row here has a
  // score.
  expect(orders.slice(0, 6)).toEqual([
    'added_desc bac',
    'added_asc cab',
    'year_desc cba',
    'year_asc abc',
    'title_az abc',
    'title_za cba',
  ]);
});

test('film 100 leaves the collection, series 100 stays', async () => {
  const items = { data: { records: library.map(itemOf), pages: 1 } };
  api.getCollectionMediaPage.mockResolvedValue(answer(items));
  const state = await open();
  state.setSelecting(true);
  state.toggle(library[0]!);
  await state.removeSelected();
  // One item goes out although series 100 has the same mediaId: the selection also tells the types
  // apart.
  expect(api.removeCollectionMedia).toHaveBeenCalledWith([itemOf(library[0]!)]);
  expect(state.isSelecting).toBe(false);
  // The backend refuses with an ordinary answer, not a rejected promise. Its msg becomes the
  // toast, and selecting goes on.
  api.removeCollectionMedia.mockResolvedValueOnce(answer({ success: false, code: 500, msg: '忙' }));
  state.setSelecting(true);
  state.selectAll();
  await state.removeSelected();
  expect([dialogHost.toast?.text, state.isSelecting]).toEqual(['忙', true]);
});

test('a file is found by its path: without a match, and with another one than before', async () => {
  const [, , corrected] = library;
  // The collection still says mediaId 8 where the library's row for the same path has 7.
  const items = [{ ...itemOf(corrected!), mediaId: 8 }, itemOf(unmatched[0]!), gone];
  api.getCollectionMediaPage.mockResolvedValue(answer({ data: { records: items, pages: 1 } }));
  const state = await open();
  expect(state.media).toEqual([corrected, unmatched[0]]);
  state.setSelecting(true);
  state.selectAll();
  await state.removeSelected();
  // What is sent are the collection's own items, the first still with mediaId 8 and not the row's
  // 7. The third has no row, so selecting everything does not reach it.
  expect(api.removeCollectionMedia).toHaveBeenCalledWith(items.slice(0, 2));
});

test("the phone's own favourites lose their hearts instead, here and on the pages of titles", async () => {
  for (const { path } of library.slice(0, 3)) liked.add(path);
  // The id -1 marks the favourites, whose titles come from the repository instead of the mediaList
  // or the backend.
  const state = await open({ collectionId: -1, type: 'favorite' });
  expect(names(state)).toEqual(['b', 'a', 'c']);
  state.setSelecting(true);
  state.toggle(library[2]!);
  await state.removeSelected();
  expect(names(state)).toEqual(['b', 'a']);
  // Takes a heart away without the state's doing, as another page would; loading again drops the
  // row.
  liked.delete(library[0]!.path);
  await state.load();
  expect(names(state)).toEqual(['a']);
  // Holds because the calls recorded by earlier tests are cleared before this one.
  expect(api.getCollectionMediaPage).not.toHaveBeenCalled();
});

test('what can be done depends on who has made the collection', () => {
  const keys = (type: string | null) =>
    optionsFor(type)
      .map(({ key }) => key)
      .join(' ');
  // The keys are joined in order, so the sequence of the options is checked as well. Renaming is
  // offered for the normal type alone, while deleting is also there without a type.
  expect(keys('normal')).toBe('library folders rename remove delete');
  expect(keys('child')).toBe('child library folders remove');
  expect(keys(null)).toBe('library folders remove delete');
  expect(keys('favorite')).toBe('library folders remove');
});

test('the order editor gives back every collection in its new place', () => {
  const named = (collectionId: number | null, sort: number | null, status: number) => ({
    ...{ collectionId, sort, status, name: null, type: null, count: null, mediaList: null },
  });
  const configs = toConfigs([named(5, 2, 1), named(null, null, 2)]);
  // The missing sort counts as 0 and goes ahead of 2, and the places are then numbered 0 and 1.
  // Status 2 is not 1, so it comes back as 0, and the missing id becomes 0.
  expect(toVos(configs)).toEqual([
    { id: 0, name: '未命名合集', sort: 0, status: 0 },
    { id: 5, name: '未命名合集', sort: 1, status: 1 },
  ]);
});
