/*
 * Runs `ArtistState` on a database in memory, with a real store and real favourites, and deletes
 * an artist whose name is spelled in several ways. It checks that the page closes, which rows
 * stay, which paths count as removed and what the account is told.
 */
import { expect, test, vi } from 'vitest';
import { AppEventBus } from '../../app/events';
import { Scope } from '../../base/scope';
import { RemovedFiles } from '../../database/library/removed-files';
import { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { openMemoryDatabase } from '../../database/testing/open-memory-database';
import { recordingMirror } from '../../database/testing/recording-mirror';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { MusicFavorites } from '../songs/music-favorites';
import { MusicStore } from '../songs/music-store';
import { ArtistState } from './artist-state';

test('an artist goes with all songs for good, and the account hears of their hearts alone', async () => {
  setHost(new MemoryHost());
  const { mirror, calls } = recordingMirror();
  const events = new AppEventBus();
  const fire = (event: object) => events.fire(event);
  const { repository } = await openMemoryDatabase({ mirror, fire });
  const song = (path: string, artist: string) => ScraperMusicEntity.create({ path, artist });
  // 'Ann', ' ANN ' and 'ann' are one artist once trimmed and in lower case; 'Anna' only begins
  // alike and must survive.
  await repository.insertScraperMusicList([
    ...[song('a', 'Ann'), song('b', ' ANN '), song('c', 'ann')],
    song('other', 'Anna'),
  ]);
  const scope = new Scope();
  const store = new MusicStore(() => repository.getAllScraperMusic(-1), events, scope);
  const favorites = new MusicFavorites(repository);
  favorites.follow(store, scope);
  const api = { getArtistCover: async () => ({ data: { data: null } }) };
  const services = { store, favorites, repository, api } as never;
  const close = vi.fn();
  const page = new ArtistState({ artist: 'ann', tracks: null }, services, scope, close);
  // The constructor starts loading without waiting for it, and `delete` takes the songs that are
  // there when it is called.
  await vi.waitFor(() => expect(page.songs).toHaveLength(3));
  // Of the three songs only 'b' gets a heart.
  await favorites.toggle('b');

  await page.delete();
  expect(close).toHaveBeenCalledWith(true);
  const left = await repository.getAllScraperMusic(-1);
  expect(left.map(({ path }) => path)).toEqual(['other']);
  const isRemoved = await RemovedFiles.reader('music');
  expect(['a', 'b', 'c', 'other'].map(isRemoved)).toEqual([true, true, true, false]);
  // The whole list is compared, so a call for 'a' or 'c', which had no heart, would fail the test.
  await vi.waitFor(() => expect(calls).toEqual(['deleteMusicFavorite b']));
});
