/*
 * Tests how the library store reads: how often under a burst of events, and what it keeps while
 * accounts are restored. Each test changes an array that stands for the database, then fires an
 * event or calls `load`, and looks at what the store shows. Time is faked, so the store's rest
 * between reads passes only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AppEventBus, ScraperMediaListUpdatedEvent, ScraperMediaUpdatedEvent } from '../app/events';
import { Scope } from '../base/scope';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { LibraryStore } from './library-store';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] }));
afterEach(() => void vi.useRealTimers());

const film = (mediaId: number) =>
  ScraperMediaEntity.create({ path: `local://${mediaId}.mkv`, mediaType: 'movie', mediaId });

function storeOver(stored: ScraperMediaEntity[]) {
  const events = new AppEventBus();
  // Hands out a copy, because the store keeps the array it gets: with the same one, emptying
  // `stored` would empty the library on show too.
  const readAll = vi.fn(async () => [...stored]);
  const scope = new Scope();
  const library = new LibraryStore(readAll, events, scope);
  return { library, events, readAll, scope };
}

test('a scan that stores thousands of files has the library read once a second', async () => {
  const stored = [film(1)];
  const { library, events, readAll, scope } = storeOver(stored);
  for (let file = 2; file <= 2000; file++) {
    stored.push(film(file));
    events.fire(new ScraperMediaUpdatedEvent());
    await vi.advanceTimersByTimeAsync(1);
  }
  // 1999 events, one per millisecond, with a rest of 1000 ms leave room for three reads at most,
  // not for 1999.
  expect(readAll.mock.calls.length).toBeLessThanOrEqual(3);
  await vi.advanceTimersByTimeAsync(1000);
  expect(library.media).toHaveLength(2000);
  expect(library.find(film(7))?.path).toBe('local://7.mkv');
  // Film 7 must not answer for series 7, and without a path there is no second way to find it.
  expect(library.find({ mediaId: 7, mediaType: 'tv', path: null })).toBeNull();
  scope.close();
});

test('while the accounts are restored an empty library does not replace the one on show', async () => {
  const stored = [film(1)];
  const { library, events } = storeOver(stored);
  await library.load();
  const updates = vi.fn();
  events.on(ScraperMediaListUpdatedEvent, updates);

  stored.length = 0;
  library.isAccountSyncing = true;
  // Forced, since a plain `load` returns at once while something is on show.
  await library.load(true);
  expect(library.media).toHaveLength(1);
  expect(updates).not.toHaveBeenCalled();

  library.isAccountSyncing = false;
  await library.load(true);
  expect(library.media).toEqual([]);
  expect(updates).toHaveBeenCalledOnce();
});

test('a library that was emptied elsewhere is empty once the accounts are restored', async () => {
  const stored = [film(1)];
  const { library, events } = storeOver(stored);
  await library.load();
  stored.length = 0;
  library.isAccountSyncing = true;
  await library.load(true);
  expect(library.media).toHaveLength(1);
  library.isAccountSyncing = false;
  // The load during the restoring marked the store as out of date, so it now reads again whatever
  // the event concerns.
  events.fire(new ScraperMediaUpdatedEvent('none'));
  await vi.advanceTimersByTimeAsync(1000);
  expect(library.media).toEqual([]);
});
