/*
 * Tests EpisodeCacheHelper against a real repository on an in-memory database, so that merging,
 * expiry and the JSON columns are checked through the same calls the app makes. Each test gets a
 * new database and helper, and the clock is set by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createEpisode, episodeCrew } from '../backend/episodes';
import { openMemoryDatabase } from '../database/testing/open-memory-database';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { EpisodeCacheHelper } from './episode-cache-helper';

const DAY = 86_400_000;
const path = 'nfs://c1/Show';
const place = { path, scraperType: 'nfs', connectionId: 'c1', mediaId: 7 };
const first = { ...place, seasonNumber: 1 };
let repository: Awaited<ReturnType<typeof openMemoryDatabase>>['repository'];
let cache: EpisodeCacheHelper;

beforeEach(async () => {
  setHost(new MemoryHost());
  // Date alone is faked: lifetimes can be tested by moving the clock, while real timers go on for
  // any asynchronous work that waits for them.
  vi.useFakeTimers({ toFake: ['Date'] });
  ({ repository } = await openMemoryDatabase());
  cache = new EpisodeCacheHelper(repository);
});
afterEach(() => void vi.useRealTimers());

const episodes = (...numbers: (number | null)[]) =>
  numbers.map((episodeNumber) => createEpisode({ episodeNumber, name: `No. ${episodeNumber}` }));
const numbersOf = async (seasonNumber: number) => {
  const kept = await cache.getEpisodeCache({ ...place, seasonNumber });
  return (
    kept && [kept.allEpisodes, kept.availableEpisodes].map((all) => all.map((e) => e.episodeNumber))
  );
};

test('a season only gains episodes, and each stays one', async () => {
  const season = { ...place, seasonNumber: 3 };
  // One empty list is enough for nothing to be written, hence the null that follows.
  await cache.saveEpisodeCache(season, { allEpisodes: episodes(1), availableEpisodes: [] });
  expect(await numbersOf(3)).toBeNull();
  await cache.saveEpisodeCache(season, {
    allEpisodes: episodes(2, 1, 5, null),
    availableEpisodes: episodes(5),
  });
  // Each list is merged by number on its own: 1, 2, 5 gain 3, and the available 5 gains 1. Episode
  // 1 comes again but reuses its row, and the one without a number was dropped.
  await cache.saveEpisodeCache(season, {
    allEpisodes: episodes(1, 3),
    availableEpisodes: episodes(1),
  });
  expect(await numbersOf(3)).toEqual([
    [1, 2, 3, 5],
    [1, 5],
  ]);

  // Saved after season 3 yet expected before it, which shows that the order goes by season number.
  const one = { allEpisodes: episodes(1), availableEpisodes: episodes(1) };
  await cache.saveEpisodeCache(first, one);
  expect(await cache.getCacheSeasonsByMediaId(7)).toMatchObject([
    { path, seasonNumber: 1 },
    { path, seasonNumber: 3 },
  ]);
});

test('a season is old after a day without news', async () => {
  const save = () =>
    cache.saveEpisodeCache(first, { allEpisodes: episodes(1), availableEpisodes: episodes(1) });
  expect(await cache.isCacheExpired(first)).toBe(true);
  await save();
  // Exactly one day is still fresh; one millisecond more is not. The second save() renews
  // updatedAt and the season is fresh again.
  vi.setSystemTime(Date.now() + DAY);
  expect(await cache.isCacheExpired(first)).toBe(false);
  vi.setSystemTime(Date.now() + 1);
  expect(await cache.isCacheExpired(first)).toBe(true);
  await save();
  expect(await cache.isCacheExpired(first)).toBe(false);
  // It was a wrong clock that said so.
  vi.setSystemTime(Date.now() - DAY);
  expect(await cache.isCacheExpired(first)).toBe(true);
});

test('episodes come back whole; people that cannot be read are left out alone', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const crew = [episodeCrew({ name: '林一', job: 'Director', adult: false })];
  const [one] = episodes(1);
  const full = { ...one!, id: 9, crew, guestStars: [], thirdPartId: 'f1', voteAverage: 7.5 };
  await cache.saveEpisodeCache(first, { allEpisodes: [full], availableEpisodes: [full] });
  expect((await cache.getEpisodeCache(first))!.allEpisodes).toEqual([full]);

  const { id } = (await repository.getEpisodeCache(path, 1))!;
  const [row] = await repository.getEpisodeItemsByCacheIdAndAvailable(id!, true);
  // The row keeps its id, so this replaces the stored one. The text is not JSON, so reading it
  // throws, and the episode comes back with crew null and all else intact.
  await repository.saveEpisodeItemList([{ ...row!, crewJson: 'no list' }]);
  const { availableEpisodes } = (await cache.getEpisodeCache(first))!;
  expect(availableEpisodes).toEqual([{ ...full, crew: null }]);
});
