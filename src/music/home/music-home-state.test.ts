/*
 * Tests the state of the music tab against a real repository on a database in memory, with the
 * store and the favourites connected as in the app. Only the playlists and the scanner are stubs.
 * Most expectations are polled with waitFor, because the state follows events and reads that
 * finish later.
 */
import { expect, test, vi } from 'vitest';
import { AppEventBus, ScraperProgressEvent } from '../../app/events';
import { Scope } from '../../base/scope';
import { ScraperMusicHistoryEntity } from '../../database/history/scraper-music-history-entity';
import { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { openMemoryDatabase } from '../../database/testing/open-memory-database';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { MusicFavorites } from '../songs/music-favorites';
import { MusicStore } from '../songs/music-store';
import { MusicHomeState } from './music-home-state';

async function openTab() {
  setHost(new MemoryHost());
  const events = new AppEventBus();
  const { repository } = await openMemoryDatabase({ fire: (event) => events.fire(event) });
  const song = (path: string, createdAt: number) => ScraperMusicEntity.create({ path, createdAt });
  await repository.insertScraperMusicList([song('a', 3), song('b', 2), song('c', 1)]);
  const scope = new Scope();
  const store = new MusicStore(() => repository.getAllScraperMusic(-1), events, scope);
  const hearts = new MusicFavorites(repository);
  hearts.follow(store, scope);
  // Known and empty, so the tab neither makes playlists out of tags nor asks for them.
  const lists = { shown: [], isKnown: true, load: async () => {} };
  const scans = { continueMusicScans: async () => {} };
  const tab = new MusicHomeState({ store, hearts, repository, lists, scans, events }, scope);
  // Has to come before the first wait: the store is not loaded yet, so there is no count and no
  // text.
  expect(tab.headerText).toBe('');
  await vi.waitFor(() => expect(tab.songCount).toBe(3));
  return { tab, hearts, repository, events };
}

test('the shelves follow what other pages do to songs', async () => {
  const { tab, hearts, repository } = await openTab();
  const liked = () => tab.favorites.map(({ path }) => path);
  await Promise.all([hearts.toggle('a'), hearts.toggle('c')]);
  // The heart given last comes first.
  expect(liked()).toEqual(['c', 'a']);
  // Three plays of two songs: "a" counts once, hence 2 below.
  for (const mediaPath of ['a', 'b', 'a']) {
    const played = ScraperMusicHistoryEntity.create({ mediaPath, watchedAt: 5 });
    await repository.saveMusicHistory(played);
  }
  await vi.waitFor(() => expect(tab.playedCount).toBe(2));

  await repository.removeSongs(['a']);
  // Without "a", the songs b and c, the play of b and the heart of c remain.
  await vi.waitFor(() => expect([tab.songCount, tab.playedCount, liked()]).toEqual([2, 1, ['c']]));
  await vi.waitFor(() => expect(hearts.has('a')).toBe(false));
  // A song that is gone cannot be liked and answers null; "c" loses its heart and answers false.
  expect([await hearts.toggle('a'), await hearts.toggle('c')]).toEqual([null, false]);
});

test('while a scan looks at the first files, the songs of the library still count', async () => {
  const { tab, events } = await openTab();
  // Progress 0.1 means the scan is running, so the header shows its own 2 and not the larger 3 of
  // the library.
  const counts = { scannedCount: 2, successCount: 0, progress: 0.1 };
  const step = { contentType: 'music', message: '', type: 'scraping', ...counts } as const;
  events.fire(new ScraperProgressEvent(step));
  await vi.waitFor(() => expect(tab.headerText).toBe('已扫描 2 首，已入库 3 首'));
});
