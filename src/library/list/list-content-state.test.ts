/*
 * Runs the list state over six fixed titles, a faked backend and a host in memory. `openList`
 * builds a state as the page would and waits for its first list; the tests then change order,
 * filters or selection and compare what is displayed. The titles are chosen for their edge cases:
 * a film and a series with the same id, missing dates and names, a genre text that is no list, and
 * one source type with two connections.
 */
import { when } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  AppEventBus,
  ScraperMediaListUpdatedEvent,
  ScraperMediaUpdatedEvent,
} from '../../app/events';
import { Scope } from '../../base/scope';
import { createVideoCollections } from '../../collections/kinds';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { type ListContentArgs, ListContentRoute } from '../../routes/routes';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { LibraryStore } from '../library-store';
import { type ListContentServices, ListContentState } from './list-content-state';
import type { ListOrder } from './sort-orders';

/**
 * Counts down, so each later row is older and the array below is newest first.
 */
let created = 1000;
const row = (name: string, values: Partial<ScraperMediaEntity> = {}) =>
  ScraperMediaEntity.create({
    path: `local://${name}`,
    name,
    mediaType: 'tv',
    createdAt: created--,
    scraperType: 'local',
    ...values,
  });
/**
 * Films carry a title and no name, series a name; `shown` reads whichever is there.
 */
const film = (title: string, date: string | null, values: Partial<ScraperMediaEntity> = {}) =>
  row(title, { name: null, title, mediaType: 'movie', releaseDate: date, ...values });

/** Newest first, as the store keeps it. */
const library = [
  film('重庆森林', '1994-07-14', { mediaId: 100, genreIds: '[18,10749]', voteAverage: 8.8 }),
  row('山河', { firstAirDate: '2021-2-9', mediaId: 100, genreIds: '[18]', voteAverage: 7 }),
  film('Arrival', '2021-02-10', { mediaId: 7, genreIds: 'no list', scraperType: '115' }),
  row('  阿黛尔', { firstAirDate: '', mediaId: 8, scraperType: 'samba', connectionId: 's1' }),
  film('', '1979', { mediaId: 9, scraperType: 'samba', connectionId: 's2' }),
  row('VID_1.mp4', { mediaType: 'unknown', genreIds: '[18]' }),
];

const api = {
  getPersonRelateMedias: vi.fn(),
  addCollectionMedia: vi.fn(),
  getCollectionList: vi.fn(),
};
/**
 * The given fields come last and can turn the success into a refusal.
 */
const answer = (data: object) => ({ data: { success: true, code: 200, msg: null, ...data } });
let scope: Scope;
let events: AppEventBus;

beforeEach(() => {
  setHost(new MemoryHost());
  scope = new Scope();
  events = new AppEventBus();
  // The console is silenced after this reset, which would otherwise undo it.
  vi.resetAllMocks();
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(() => {
  scope.close();
  vi.useRealTimers();
});

/**
 * A new object for each list, so a test can replace `media` without touching the others.
 */
const loaded = (): ListContentServices['library'] => ({
  media: library,
  isLoaded: true,
  load: async () => {},
});

async function openList(given: Partial<ListContentArgs> = {}, store = loaded()) {
  const services: ListContentServices = {
    library: store,
    // Answers as the repository does: a null connection means every connection of the type.
    titlesOf: async (type, connection) =>
      library.filter(
        (row) => row.scraperType === type && (!connection || row.connectionId === connection),
      ),
    events,
    api: api as unknown as ListContentServices['api'],
    collections: createVideoCollections(api as never),
    rescanUnknownMedia: async () => {},
  };
  const { args } = ListContentRoute({ mediaType: 'all', title: '影视库', ...given });
  const close = vi.fn();
  const state = new ListContentState(services, args, scope, close);
  // The constructor starts the first refresh in the background; nothing is displayed before it
  // ends.
  await when(() => state.isReady);
  const shown = () => state.displayed.map((one) => one.name ?? one.title);
  return { state, shown, services, close };
}

// A dash stands for the film with an empty title. Dates are compared as dates: Arrival, 10
// February 2021, comes before 山河 with its '2021-2-9' when the newest year leads, though as text
// the order would be reversed. Rows that tie, such as the two without a date, stay newest first in
// both directions.
test.each([
  ['added_desc', '重庆森林 山河 Arrival 阿黛尔 - VID_1.mp4'],
  ['added_asc', 'VID_1.mp4 - 阿黛尔 Arrival 山河 重庆森林'],
  ['year_desc', 'Arrival 山河 重庆森林 - 阿黛尔 VID_1.mp4'],
  ['year_asc', '阿黛尔 VID_1.mp4 - 重庆森林 山河 Arrival'],
  ['title_az', '阿黛尔 Arrival 重庆森林 山河 VID_1.mp4 -'],
  ['title_za', '- VID_1.mp4 山河 重庆森林 Arrival 阿黛尔'],
  ['score_desc', '重庆森林 山河 Arrival 阿黛尔 - VID_1.mp4'],
] as [ListOrder, string][])('%s: %s', async (key, expected) => {
  const { state, shown } = await openList();
  await state.chooseOrder(key);
  expect(
    shown()
      .map((title) => title?.trim() || '-')
      .join(' '),
  ).toBe(expected);
  // A second list starts with the order that the first one stored.
  expect((await openList()).state.sortKey).toBe(key);
});

// Chips of one kind widen the result: 10749 or 18 finds three titles. The same chip twice is off
// again, and 全部 clears the others, so both show all six.
test.each<[kind: 'types' | 'genres' | 'years', chips: string[], found: number]>([
  ['types', ['电影'], 3],
  ['types', ['电影', '电影'], 6],
  ['types', ['剧集', '其他'], 3],
  ['genres', ['18'], 3],
  ['genres', ['10749', '18'], 3],
  ['genres', ['10749', '全部'], 6],
  ['years', ['2020S'], 2],
  ['years', ['更早', '1990S'], 2],
  ['years', ['2025'], 0],
])('%s %j: %i titles, once the user confirms', async (kind, chips, found) => {
  const { state } = await openList();
  for (const chip of chips) state.filters[kind].toggle(chip);
  // The chips alone change nothing on show.
  expect(state.displayed).toHaveLength(6);
  await state.applyFilters();
  expect(state.displayed).toHaveLength(found);
  // The first list doesn't count as a rearrangement; the confirmed filter does.
  expect(state.arrangement).toBe(1);
});

// `genreId` and `genreIds` together let through titles with either. A connection narrows the list
// only for a share, so the fourth case finds its title in spite of a connection that no row has.
test.each<[Partial<ListContentArgs>, string[]]>([
  [{ mediaType: 'movie' }, ['重庆森林', 'Arrival', '']],
  [{ genreId: 10749 }, ['重庆森林']],
  [{ genreId: 10749, genreIds: [18] }, ['重庆森林', '山河', 'VID_1.mp4']],
  [{ scraperType: '115', connectionId: 'ignored' }, ['Arrival']],
  [{ scraperType: 'samba' }, ['  阿黛尔', '']],
  [{ scraperType: 'samba', connectionId: 's2' }, ['']],
])('opened with %j', async (args, expected) => {
  expect((await openList(args)).shown()).toEqual(expected);
});

test("a person's list tells films from series, and a failed one can be asked for again", async () => {
  api.getPersonRelateMedias.mockRejectedValueOnce(new Error('offline'));
  const { state, shown } = await openList({ personId: '5' });
  // Loading the person runs apart from the first list, so the error may come after `openList` has
  // returned.
  await when(() => state.person!.error !== null);
  expect(state.person!.error).toBe('获取影人关联影片失败: offline');
  api.getPersonRelateMedias.mockResolvedValue(answer({ data: { movie: [100], tv: [8] } }));
  await state.loadPerson();
  // Series 100 is left out, because the answer names 100 only among the films.
  expect(shown()).toEqual(['重庆森林', '  阿黛尔']);
  expect(state.person!.error).toBeNull();
});

test('what is chosen and shown goes into the collection; film 100 is not series 100', async () => {
  const { state, close } = await openList({ isAddCollection: true, collectionId: 3 });
  const { picker } = state;
  await picker!.add(state.displayed);
  expect(dialogHost.toast?.text).toBe('请选择要添加的媒体');

  const [chosen, series, hidden] = library;
  picker!.toggle(chosen!);
  // Arrival has no readable genre, so the filter for 18 hides it below. It stays selected, yet
  // only the first title is sent.
  picker!.toggle(hidden!);
  expect(picker!.isSelected(series!)).toBe(false);
  state.filters.genres.toggle('18');
  await state.applyFilters();
  expect(picker!.selected.size).toBe(2);

  api.addCollectionMedia.mockResolvedValueOnce(answer({ success: false, code: 500, msg: '已满' }));
  await picker!.add(state.displayed);
  expect(dialogHost.toast?.text).toBe('已满');
  // A refusal shows the backend's message and leaves the page open.
  expect(close).not.toHaveBeenCalled();

  api.addCollectionMedia.mockResolvedValueOnce(answer({}));
  await picker!.add(state.displayed);
  expect(api.getCollectionList).toHaveBeenCalledOnce();
  expect(close).toHaveBeenCalledOnce();
  const { mediaId, mediaType, sourceType, path } = chosen!;
  expect(api.addCollectionMedia).toHaveBeenLastCalledWith({ collectionId: 3 }, [
    { collectionId: 3, mediaId, mediaType, sourceType, path },
  ]);
  expect(dialogHost.layers).toEqual([]);
});

test('an empty library is known as such, also when nobody else has loaded it', async () => {
  // A real store, not yet loaded: the state has to load it itself, or `isReady` would stay false
  // and `openList` would never return.
  const empty = new LibraryStore(async () => [], events, scope);
  expect((await openList({}, empty)).shown()).toEqual([]);
});

test('the list follows the library; a running scan refreshes it every 30 seconds at most', async () => {
  const { state, services } = await openList();
  // Only the date is faked, so promises and `when` go on as usual.
  vi.useFakeTimers({ toFake: ['Date'] });
  const refresh = vi.spyOn(state, 'refreshList');
  const fire = async (event: object, seconds: number) => {
    vi.setSystemTime(seconds * 1000);
    events.fire(event);
    await Promise.resolve();
    return refresh.mock.calls.length;
  };
  expect(await fire(new ScraperMediaUpdatedEvent(), 100)).toBe(1);
  // 29 seconds after the last refresh is too early; at 130 the full 30 have passed.
  expect(await fire(new ScraperMediaUpdatedEvent(), 129)).toBe(1);
  expect(await fire(new ScraperMediaUpdatedEvent(), 130)).toBe(2);
  services.library.media = library.slice(1);
  // A changed library is shown at once, without regard to the 30 seconds.
  expect(await fire(new ScraperMediaListUpdatedEvent(), 131)).toBe(3);
  await when(() => state.displayed.length === 5);
});
