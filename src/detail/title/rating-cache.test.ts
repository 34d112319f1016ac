/*
 * Checks the rating cache against a host in memory: how old a stored entry may be, what happens to
 * a broken one, and that saving reaches both memory and preferences. The cache's map belongs to
 * the module and outlives a test, so the tests use different titles.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { mediaRatingData } from '../../backend/media-details';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { MediaRatingCacheHelper } from './rating-cache';

const WEEK = 604_800_000;

// Only Date is faked, so the age of an entry is exact to the millisecond while real timers go on.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: WEEK * 9 }));
afterEach(() => void vi.useRealTimers());

test('a stored rating is used for seven days and then forgotten', async () => {
  const entry = (age: number) =>
    JSON.stringify({ timestamp: Date.now() - age, rating: { douban: 8 } });
  // One entry is exactly seven days old and still counts, one is a millisecond older, and one is
  // cut off in the middle of its JSON.
  const host = new MemoryHost({
    preferences: {
      media_rating_cache_movie_1: entry(WEEK),
      media_rating_cache_movie_2: entry(WEEK + 1),
      media_rating_cache_movie_3: '{"timestamp":',
    },
  });
  setHost(host);
  const load = (id: number) => MediaRatingCacheHelper.loadCache('movie', id);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(await load(1)).toMatchObject({ douban: 8, imdb: null });
  expect(await load(2)).toBeNull();
  expect(await load(3)).toBeNull();
  expect([...host.preferenceValues.keys()]).not.toContain('media_rating_cache_movie_2');
  // Loading has also filled the memory. The type is part of the key, so the series with the same
  // number is not found.
  expect(MediaRatingCacheHelper.getMemoryCache('movie', 1)).toMatchObject({ douban: 8 });
  expect(MediaRatingCacheHelper.getMemoryCache('tv', 1)).toBeNull();
});

test('what is saved is there at once and after a restart', async () => {
  const host = new MemoryHost();
  setHost(host);
  await MediaRatingCacheHelper.saveCache('tv', 5, mediaRatingData({ tmbd: 7.1 }));
  expect(MediaRatingCacheHelper.getMemoryCache('tv', 5)).toMatchObject({ tmbd: 7.1 });
  expect(JSON.parse(host.preferenceValues.get('media_rating_cache_tv_5') as string)).toEqual({
    timestamp: Date.now(),
    rating: { douban: null, fanqie: null, imdb: null, tmbd: 7.1 },
  });
});
