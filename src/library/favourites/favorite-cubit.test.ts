/*
 * Checks the shared favourites against a database in memory whose mirror records what the server
 * would be told. Each test gets its own cubit and three saved files: one on "115", one local and
 * one on samba. The tests cover giving and taking back a heart, taps in quick succession, changes
 * that arrive past the cubit, and a heart that cannot be stored.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ScraperMediaFavoriteEntity } from '../../database/favourites/scraper-media-favorite-entity';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { openMemoryDatabase } from '../../database/testing/open-memory-database';
import { recordingMirror } from '../../database/testing/recording-mirror';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { FavoriteCubit } from './favorite-cubit';

beforeEach(() => {
  // The user id set here turns up again as "u1" in the recorded call for the "115" file.
  setHost(new MemoryHost({ preferences: { '115_appUserId': 'u1' } }));
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

async function openFavourites() {
  const { mirror, calls } = recordingMirror(true);
  const { repository } = await openMemoryDatabase({ mirror });
  const row = (scraperType: string, connectionId: string | null = null) =>
    ScraperMediaEntity.create({ path: `${scraperType}://film`, scraperType, connectionId });
  // The files are saved before any heart is given. The last test uses a path without such a row to
  // bring about a failure.
  await repository.saveScraperMediaEntityList([row('115'), row('local'), row('samba', 's1')]);
  return { cubit: new FavoriteCubit(repository), repository, calls };
}

test('a heart is kept, told to the server, and taken back', async () => {
  const { cubit, repository, calls } = await openFavourites();
  await cubit.checkMultipleFavoriteStatus(['115://film', 'local://film']);
  // A Map keeps the order of insertion, so the values stand in the order of the paths asked for.
  expect([...cubit.state.favoriteStatuses.values()]).toEqual([false, false]);

  for (const path of ['115://film', 'samba://film', 'local://film']) {
    expect(await cubit.toggleFavorite(path)).toBe('已添加到收藏');
    expect(cubit.state).toMatchObject({ isLoading: false, error: null, message: '已添加到收藏' });
    expect(await repository.isFavorite(path)).toBe(true);
  }
  // The server knows nothing of the phone's own files.
  const told = [
    'saveOrUpdateMediaFavorite 115://film 115 u1',
    'saveOrUpdateMediaFavorite samba://film samba s1',
  ];
  // Waits until the calls match, since the mirror may be told only after toggleFavorite has
  // settled.
  await vi.waitFor(() => expect(calls).toEqual(told));

  cubit.clearMessage();
  expect(cubit.state.message).toBeNull();
  expect(await cubit.toggleFavorite('115://film')).toBe('已取消收藏');
  // The removal touches one path only; the samba heart given above must survive it.
  expect(cubit.isFavorite('115://film')).toBe(false);
  expect(cubit.isFavorite('samba://film')).toBe(true);
  await vi.waitFor(() => expect(calls).toEqual([...told, 'deleteMediaFavorite 115://film']));
});

test('a second tap takes the heart back, however soon it comes', async () => {
  const { cubit } = await openFavourites();
  // All three calls start before the first has finished. They run in turn, so each sees the result
  // of the one before: given, taken back, given. Without the queue all three would start from the
  // same state.
  const taps = [1, 2, 3].map(() => cubit.toggleFavorite('115://film'));
  expect(await Promise.all(taps)).toEqual(['已添加到收藏', '已取消收藏', '已添加到收藏']);
  expect(cubit.isFavorite('115://film')).toBe(true);
});

test('a heart that another device has given meanwhile is no failure', async () => {
  const { cubit, repository } = await openFavourites();
  // The cubit now holds false for this path, and the next step stores the favourite without
  // telling it.
  await cubit.checkFavoriteStatus('115://film');
  const given = ScraperMediaFavoriteEntity.create({ mediaPath: '115://film', createdAt: 1 });
  await repository.replaceSyncedFavorites([given]);
  // The cubit still goes by its old false and tries to add. It finds the favourite stored already,
  // inserts nothing and reports success.
  expect(await cubit.toggleFavorite('115://film')).toBe('已添加到收藏');
  expect(cubit.isFavorite('115://film')).toBe(true);
});

test('the hearts of open pages follow the account’s list', async () => {
  const { cubit, repository } = await openFavourites();
  await cubit.checkMultipleFavoriteStatus(['115://film', 'local://film']);
  const liked = ScraperMediaFavoriteEntity.create({ mediaPath: '115://film', createdAt: 1 });
  await repository.replaceSyncedFavorites([liked]);
  // Takes no paths, because it asks again for those that the cubit already holds.
  await cubit.checkAgain();
  expect([...cubit.state.favoriteStatuses.values()]).toEqual([true, false]);
});

test('a heart that cannot be kept stays as it was', async () => {
  const { cubit } = await openFavourites();
  // The status is changed only after the database has accepted the change, so a failure leaves
  // nothing to undo.
  expect(await cubit.toggleFavorite('local://gone')).toBe('收藏失败');
  expect(cubit.isFavorite('local://gone')).toBe(false);
  expect(cubit.state).toMatchObject({ isLoading: false, message: null });
  expect(cubit.state.error).not.toBeNull();
  // Clears the error as well, because both texts are dropped with each new state.
  cubit.clearMessage();
  expect(cubit.state.error).toBeNull();
});
