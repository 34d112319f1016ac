/*
 * Runs the music library against an in-memory database through the repository, from the order and
 * limits of its lists to searching and saving again. All steps share one database and build on the
 * three tracks stored at the start.
 */
import { expect, test } from 'vitest';
import { ScraperMusicFavoriteEntity } from '../favourites/scraper-music-favorite-entity';
import { openMemoryDatabase } from '../testing/open-memory-database';
import { ScraperMusicEntity } from './scraper-music-entity';

test('tracks are listed newest first, searched, replaced and kept apart by connection', async () => {
  const { repository } = await openMemoryDatabase();
  const track = (path: string, values: Partial<ScraperMusicEntity>) =>
    ScraperMusicEntity.create({ path, scraperType: 'samba', ...values });
  await repository.insertScraperMusicList([
    track('a', { title: 'The ABC Song', createdAt: 1, connectionId: 'c' }),
    track('b', { artist: 'axc', createdAt: 3 }),
    track('c', { createdAt: 2, connectionId: 'd' }),
  ]);
  const paths = (tracks: ScraperMusicEntity[]) => tracks.map(({ path }) => path).join('');

  // Created at 3, 2 and 1, the tracks b, c and a come out as "bca".
  expect(paths(await repository.getAllScraperMusic(-1))).toBe('bca');
  expect(paths(await repository.getAllScraperMusic(0))).toBe('');
  expect(paths(await repository.getScraperMusicByScraperType('samba', 1))).toBe('b');
  expect(
    paths(await repository.getScraperMusicByScraperTypeAndConnectionId('samba', 'c', -1)),
  ).toBe('a');
  // The underscore stands for one letter and LIKE ignores ASCII case, so both "ABC" and "axc"
  // match.
  expect(paths(await repository.searchScraperMusic('a_c'))).toBe('ba');
  // Track c has no title, artist or album, and LIKE on null is never true.
  expect(paths(await repository.searchScraperMusic(''))).toBe('ba');

  const favorite = ScraperMusicFavoriteEntity.create({ mediaPath: 'a', createdAt: 1 });
  await repository.insertMusicFavorite(favorite);
  // Saving a known path overwrites the row: the title, not given this time, becomes null, while
  // the favourite stays.
  await repository.insertScraperMusic(track('a', { lyrics: 'la' }));
  expect(await repository.isMusicFavorite('a')).toBe(true);
  expect(await repository.getScraperMusicByPath('a')).toMatchObject({ title: null, lyrics: 'la' });
  await repository.updateScraperMusic(track('missing', {}));
  expect(await repository.getScraperMusicByPath('missing')).toBeNull();
});
