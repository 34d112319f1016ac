/*
 * Checks favourites through the repository, on a database in memory and with a mirror that records
 * what the server is told. Each test opens its own library of a few videos and two music files,
 * then compares the listed paths, the answers of the calls or the recorded messages. Together they
 * cover grouping by title, taking over the server's list, and hearts that the server couldn't be
 * told of.
 */
import { beforeEach, expect, it } from 'vitest';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { ScraperMediaEntity } from '../library/scraper-media-entity';
import { ScraperMusicEntity } from '../music/scraper-music-entity';
import { openMemoryDatabase } from '../testing/open-memory-database';
import { recordingMirror } from '../testing/recording-mirror';
import { ScraperMediaFavoriteEntity } from './scraper-media-favorite-entity';

const liked = (mediaPath: string, createdAt: number) =>
  ScraperMediaFavoriteEntity.create({ mediaPath, createdAt });
const pathsOf = (rows: { path: string }[]) => rows.map((row) => row.path);

/**
 * The id 550 is given to a series and to a film on purpose: only id and type together make a
 * title. `loose` has no id and stands for itself. With `fails` set the mirror still records its
 * calls, which later tests rely on.
 */
async function open(fails = false) {
  const { mirror, calls } = recordingMirror(fails);
  const { repository } = await openMemoryDatabase({ mirror });
  await repository.saveScraperMediaEntityList([
    ScraperMediaEntity.create({ path: 'e1', mediaId: 550, mediaType: 'tv' }),
    ScraperMediaEntity.create({ path: 'e2', mediaId: 550, mediaType: 'tv' }),
    ScraperMediaEntity.create({ path: 'film', mediaId: 550, mediaType: 'movie' }),
    ScraperMediaEntity.create({ path: 'loose' }),
    ScraperMediaEntity.create({ path: 'phone', scraperType: 'local' }),
  ]);
  await repository.insertScraperMusicList([
    ScraperMusicEntity.create({ path: 'dav', scraperType: 'webdav', connectionId: 'c1' }),
    ScraperMusicEntity.create({ path: 'drive', scraperType: 'aliyun', connectionId: 'x' }),
  ]);
  return { repository, calls };
}

// A new host for each test keeps stored preferences from passing from one to the next.
beforeEach(() => setHost(new MemoryHost()));

it('lists each favourite title once and drops those that leave the library', async () => {
  const { repository } = await open();
  for (const [index, path] of ['e1', 'film', 'loose', 'e2'].entries()) {
    await repository.insertFavorite(liked(path, index));
  }
  // The times are e1 0, film 1, loose 2 and e2 3. Both episodes are one title, shown by its newest
  // heart, so e2 leads and e1 doesn't appear.
  expect(pathsOf(await repository.getFavoriteMedia())).toEqual(['e2', 'loose', 'film']);
  // A second heart for the same path is refused, not ignored.
  await expect(repository.insertFavorite(liked('film', 9))).rejects.toThrow();
  await repository.deleteScraperMediaByPath('e2');
  // With e2 gone, the title falls back to the heart of e1, whose time 0 puts it last.
  expect(pathsOf(await repository.getFavoriteMedia())).toEqual(['loose', 'film', 'e1']);
  expect(await repository.isFavorite('e1')).toBe(true);
  expect(await repository.isFavorite('e2')).toBe(false);
});

it('knows a title as a favourite by any of its files', async () => {
  const { repository } = await open();
  await repository.insertFavorite(liked('e1', 1));
  // Only e1 has a row; e2 answers true through the shared title, while the film with the same id
  // doesn't.
  const flags = ['e1', 'e2', 'film', 'loose'].map((path) => repository.isFavorite(path));
  expect(await Promise.all(flags)).toEqual([true, true, false, false]);
});

it('takes the heart from all files of a title, which would stay a favourite otherwise', async () => {
  const { repository, calls } = await open();
  for (const path of ['e1', 'e2', 'film', 'loose']) await repository.insertFavorite(liked(path, 1));
  // Taking the heart from e2 has to remove the row of e1 as well, or the series would still be
  // listed.
  await repository.deleteFavoriteByMediaPath('e2');
  await repository.deleteFavoriteByMediaPath('loose');
  expect(pathsOf(await repository.getFavoriteMedia())).toEqual(['film']);
  // One message goes out for each file, e1 included. Sorting leaves their order open.
  expect(calls.toSorted()).toEqual(
    ['e1', 'e2', 'loose'].map((path) => `deleteMediaFavorite ${path}`),
  );
});

it('takes over the server’s list and keeps the favourites that only the phone knows', async () => {
  const { repository } = await open();
  await repository.insertFavoriteList([liked('loose', 1), liked('phone', 2)]);
  // `film` comes twice and is kept once, and `elsewhere` isn't in the library. `phone` keeps its
  // time 2: had the 8 replaced it, it would be listed before `film` with its 5.
  await repository.replaceSyncedFavorites([
    liked('film', 5),
    liked('film', 6),
    liked('elsewhere', 7),
    liked('phone', 8),
  ]);
  expect(pathsOf(await repository.getFavoriteMedia())).toEqual(['film', 'phone']);
  // An empty list counts as an answer too: it removes `film`, but not the heart of the local file.
  await repository.replaceSyncedFavorites([]);
  expect(pathsOf(await repository.getFavoriteMedia())).toEqual(['phone']);
});

it('keeps the hearts that wait for the server, given or taken, over what it lists', async () => {
  const { repository, calls } = await open(true);
  const onShare = { scraperType: 'webdav', connectionId: 'c1' };
  await repository.saveScraperMediaEntityList(
    ['given', 'taken'].map((path) => ScraperMediaEntity.create({ path, ...onShare })),
  );
  await repository.insertFavoriteList([liked('taken', 1)]);
  await repository.insertFavorite(liked('given', 2));
  await repository.deleteFavoriteByMediaPath('taken');
  // The server is told apart from the answer to the caller, so the test waits until both messages,
  // one heart given and one taken, have been tried.
  await expect.poll(() => calls).toHaveLength(2);
  // The server still lists `taken` and doesn't know `given`; the phone's own changes win on both.
  await repository.replaceSyncedFavorites([liked('taken', 1), liked('film', 3)]);
  expect(pathsOf(await repository.getFavoriteMedia()).sort()).toEqual(['film', 'given']);
});

it('tells the server of music favourites without depending on it', async () => {
  const { repository, calls } = await open(true);
  expect(await repository.insertMusicFavorite(liked('dav', 1))).toBeGreaterThan(0);
  expect(await repository.insertMusicFavorite(liked('drive', 2))).toBeGreaterThan(0);
  // A path outside the music library answers 0, where a stored favourite answers an id above 0.
  expect(await repository.insertMusicFavorite(liked('unknown', 3))).toBe(0);
  expect(pathsOf(await repository.getFavoriteMusic())).toEqual(['drive', 'dav']);
  await repository.deleteMusicFavoriteByMediaPath('dav');
  await repository.deleteFavoriteByMediaPath('film');
  expect(await repository.isMusicFavorite('dav')).toBe(false);
  // Neither `drive` nor `unknown` is reported, though `drive` was stored. The film is, although it
  // had no heart to take.
  expect(calls).toEqual([
    'saveOrUpdateMusicFavorite dav webdav c1',
    'deleteMusicFavorite dav',
    'deleteMediaFavorite film',
  ]);
});
