/*
 * Runs the home tab's state against an in-memory database and host, with the network services
 * replaced by small fakes. `openTab` stores the rows before it creates the state, and the tests
 * then wait with `when` until the observable sections reach the expected number. They cover the
 * sections and their configuration, favourites changed elsewhere, and media servers that fail or
 * share an id.
 */
import { when } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { AppEventBus, HomeSectionConfigUpdatedEvent } from '../../app/events';
import { defaultHomeSections } from '../../app/home-section-config';
import { Scope } from '../../base/scope';
import { ScraperMediaFavoriteEntity } from '../../database/favourites/scraper-media-favorite-entity';
import { ScraperMediaHistoryEntity } from '../../database/history/scraper-media-history-entity';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { openMemoryDatabase } from '../../database/testing/open-memory-database';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { FavoriteCubit } from '../favourites/favorite-cubit';
import { LibraryStore } from '../library-store';
import type { HomeSection } from './home-sections';
import { type HomeTabServices, HomeTabState } from './home-tab-state';
import { ServerRows } from './server-rows';

const row = (name: string, values: Partial<ScraperMediaEntity>) =>
  ScraperMediaEntity.create({ path: `local://${name}`, name, mediaType: 'tv', ...values });

/**
 * The rows hold the awkward cases: a film and a show share media id 1, one genre list cannot be
 * parsed, and one file is of unknown type. `createdAt` falls with the index, so the first row is
 * the newest.
 */
const library = [
  row('film', { mediaType: 'movie', mediaId: 1, backdropSrc: 'b1', collectionId: 9 }),
  row('sequel', { mediaType: 'movie', mediaId: 2, genreIds: '[16,99]', collectionId: 9 }),
  row('show', { mediaId: 1, backdropSrc: 'b2', genreIds: '[10764,10767,5]' }),
  row('talk', { mediaId: 3, genreIds: '[10767]' }),
  row('broken', { mediaId: 4, genreIds: 'no list' }),
  row('VID_1.mp4', { mediaType: 'unknown' }),
].map((media, index) => ({ ...media, createdAt: 1000 - index }));

let host: MemoryHost;
// A fresh host for each test keeps stored preferences from leaking into the next one.
beforeEach(() => {
  host = new MemoryHost();
  setHost(host);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

/**
 * With rows it also stores one played title and one favourite; with an empty list the database
 * stays empty. `services` comes last in the spread, so a test can replace any single service.
 */
async function openTab(rows = library, services: Partial<HomeTabServices> = {}) {
  const { repository } = await openMemoryDatabase();
  await repository.saveScraperMediaEntityList(rows);
  if (rows.length > 0) {
    await repository.saveScraperMediaHistory(
      ScraperMediaHistoryEntity.create({ mediaPath: 'local://show', watchedAt: 5, mediaId: 1 }),
    );
    await repository.insertFavorite(
      ScraperMediaFavoriteEntity.create({ mediaPath: 'local://film', createdAt: 5 }),
    );
  }
  const events = new AppEventBus();
  const scope = new Scope();
  const favorites = new FavoriteCubit(repository);
  const all: HomeTabServices = {
    library: new LibraryStore(() => repository.getAllScraperMedia(), events, scope),
    repository,
    events,
    collections: { shown: [], isKnown: true, load: async () => {} },
    mediaServers: { getViews: async () => [], libraryImage: () => ({ url: '', headers: {} }) },
    scan: {
      tasks: {
        // No tasks and no detection on startup, so no scan work is waiting when the tab opens.
        getUnfinishedTasks: async () => [],
        getFailedTasks: async () => [],
        rescanFailedTasks: async () => {},
        rescanTaskFiles: async () => {},
      },
      syncAll: async () => {},
      getAutoDetectMediaOnStartup: async () => false,
    },
    playScraperMedia: () => {},
    favorites,
    ...services,
  };
  return { state: new HomeTabState(all, scope), events, favorites };
}

/**
 * Cuts a section to its title and count, or for genres to the name and count of each cell, so that
 * order and numbers fit in one comparison.
 */
const summary = (section: HomeSection) =>
  section.kind === 'genres'
    ? `类别 ${section.cells.map((cell) => `${cell.name}${cell.count}`).join(' ')}`
    : `${section.title} ${section.count}`;

test('the library fills the carousel and all sections at once, in their order', async () => {
  const { state, events } = await openTab();
  // The carousel and the header text are checked right after the first sections appear, without a
  // further wait, so they must be filled by then.
  await when(() => state.sections.length > 0);
  expect(state.carousel.map((media) => media.name)).toEqual(['film', 'show']);
  expect(state.scan.headerText).toBe('已整理 5 部');
  // The show has both genres of 综艺 but counts once there, which with the talk show makes 2. In the
  // genre cells it counts under each of its genres, while its id 5 gets no cell. The row with the
  // broken genre list still counts among the three 剧集.
  expect(state.sections.map(summary)).toEqual([
    '全部历史 1',
    '电影 2',
    '剧集 3',
    '合集 1',
    '动漫 1',
    '纪录片 1',
    '综艺 2',
    '系列 1',
    '其他 1',
    '类别 动画1 纪录1 真人秀1 脱口秀2',
  ]);

  // Stored out of order on purpose: 其他 has order 0 and must come first. Both series keys are
  // enabled but give one row, and the disabled films give none.
  const stored = [
    { key: 'tv_series', title: '系列', enabled: true, order: 1 },
    { key: 'movie_series', title: '电影系列', enabled: true, order: 2 },
    { key: 'other', title: '其他', enabled: true, order: 0 },
    { key: 'movies', title: '电影', enabled: false, order: 3 },
  ];
  host.preferenceValues.set('home_section_configs', JSON.stringify(stored));
  // Writing the preference changes nothing by itself; the event makes the state read it again.
  events.fire(new HomeSectionConfigUpdatedEvent());
  await when(() => state.sections.length === 2);
  expect(state.sections.map(summary)).toEqual(['其他 1', '系列 1']);

  // The order is a string here, so the stored value is refused and the ten default sections
  // return.
  host.preferenceValues.set('home_section_configs', '[{"key":"movies","order":"1"}]');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  events.fire(new HomeSectionConfigUpdatedEvent());
  await when(() => state.sections.length === 10);
  expect(state.sectionConfig).toEqual(defaultHomeSections);
});

test('a heart given on another page shows in the collections', async () => {
  const { state, favorites } = await openTab();
  // A function, so each `when` reads the observable list anew; the favourites stand first in it.
  const favorite = () => state.collections.all[0];
  await when(() => favorite()?.mediaList?.length === 1);
  // The change goes through the cubit and not through the tab's state, which has to notice it by
  // itself.
  await favorites.toggleFavorite('local://talk');
  await when(() => favorite()?.mediaList?.length === 2);
  expect(favorite()).toMatchObject({ collectionId: -1, name: '我的收藏', type: 'favorite' });
});

/**
 * The id serves as name and host too, so the section titles tell which server they came from.
 */
const server = (id: string) => ({
  ...{ id, name: id, scheme: 'http', host: id, port: 80, username: null, password: null },
  ...{ apiKey: null, userId: 'u', accessToken: 't', serverName: null, version: null },
  ...{ tokenExpiry: null, createdAt: 1, updatedAt: null },
});
const view = { Id: '1', Name: '电影', Type: 'CollectionFolder', CollectionType: 'movies' };

test('a dead media server hides no other and shows when it is back, and without a library the servers fill the tab', async () => {
  let isDead = true;
  const { state } = await openTab([], {
    repository: {
      ...(await openMemoryDatabase()).repository,
      // Two servers of one kind and one of the other; the failing one comes first, so a loop that
      // stopped at the error would show nothing.
      getAllEmbyConnections: async () => [server('dead'), server('alive')],
      getAllJellyfinConnections: async () => [server('other')],
    },
    mediaServers: {
      libraryImage: () => ({ url: '', headers: {} }),
      getViews: async ({ id }) => {
        if (id === 'dead' && isDead) throw new Error('unreachable');
        return [{ ...view, ImageTags: null }];
      },
    },
  });
  await when(() => state.sections.length === 2);
  expect(state.layout).toBe('servers');
  expect(state.sections.map(summary)).toEqual(['alive 1', 'other 1']);
  expect(state.sections[1]).toMatchObject({ server: { serviceType: 'jellyfin' } });
  isDead = false;
  // Becoming visible is what makes the tab ask the servers again; `isDead` alone would not be
  // noticed.
  host.setVisible(true);
  await when(() => state.sections.length === 3);
});

test('servers of two kinds with the same id have libraries of their own', async () => {
  const connections = {
    // The same id in both kinds; only the service type tells them apart.
    getAllEmbyConnections: async () => [server('both')],
    getAllJellyfinConnections: async () => [server('both')],
  };
  const servers = {
    libraryImage: () => ({ url: '', headers: {} }),
    getViews: async ({ serviceType }: { serviceType?: string | null }) => {
      if (serviceType === 'jellyfin') throw new Error('unreachable');
      return [{ ...view, ImageTags: null }];
    },
  };
  const shown = new ServerRows(connections, servers, new Scope());
  await shown.load();
  // At the second load the rows of the first are already there. The failing server must still have
  // no libraries, and not those found under the same id for the other kind.
  await shown.load();
  expect(shown.rows.map(({ libraries }) => libraries.length)).toEqual([1, 0]);
});
