/*
 * Checks that the films of a series follow the present library, not the list they were opened
 * with.
 */
import { expect, test } from 'vitest';
import { AppEventBus } from '../../app/events';
import { Scope } from '../../base/scope';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { LibraryStore } from '../library-store';
import { filmsOf } from './series-films';

test('a film that was removed, or taken for another one, leaves its series', async () => {
  // The last digit of the id makes the path, so films 2 and 12 are the same file, matched anew and
  // without a series. Film 3 is missing from the library.
  const film = (mediaId: number, collectionId: number | null = 3) =>
    ScraperMediaEntity.create({
      ...{ path: `local://${mediaId % 10}`, mediaType: 'movie' },
      ...{ mediaId, collectionId },
    });
  const shown = [film(1), film(2), film(3)];
  const now = [film(1), film(12, null)];
  const library = new LibraryStore(async () => now, new AppEventBus(), new Scope());
  await library.load();
  expect(filmsOf(3, shown, library)).toEqual([now[0]]);
});
