/*
 * Keeps ratings in two layers, a map in memory and the host's preferences, both under one key made
 * of type and id. Loading asks the map first and copies a stored entry into it; saving writes the
 * map and then the preferences. A failing store is logged and not thrown, so callers get null or
 * go on with what is in memory.
 */
import { forgetKeys } from '../../app/forget-keys';
import { type MediaRatingData, mediaRatingData } from '../../backend/media-details';
import { isOlder } from '../../base/is-older';
import { isJsonObject } from '../../base/json';
import { errorText } from '../../base/mask-secrets';
import { host } from '../../host/current';

const TIME_TO_LIVE = 7 * 24 * 60 * 60 * 1000;

const KEY = 'media_rating_cache_';

/** For as long as the app runs; these do not grow old. */
const memoryCache = new Map<string, MediaRatingData>();

/** Ratings change slowly and come from a slow service: each title is asked for once in seven days. */
export const MediaRatingCacheHelper = {
  getMemoryCache(mediaType: string, mediaId: number): MediaRatingData | null {
    return memoryCache.get(cacheKey(mediaType, mediaId)) ?? null;
  },

  async loadCache(mediaType: string, mediaId: number): Promise<MediaRatingData | null> {
    const key = cacheKey(mediaType, mediaId);
    try {
      // The await must stay inside the try: a promise returned without it would reject past the
      // catch.
      return memoryCache.get(key) ?? (await readStored(key));
    } catch (error) {
      console.warn(`Error loading media rating cache: ${errorText(error)}`);
      return null;
    }
  },

  async saveCache(mediaType: string, mediaId: number, data: MediaRatingData): Promise<void> {
    const key = cacheKey(mediaType, mediaId);
    // Memory comes first, before anything is awaited, so the rating can be read at once and also
    // when the preferences fail.
    memoryCache.set(key, data);
    try {
      const entry = { timestamp: Date.now(), rating: mediaRatingData.write(data) };
      await host().preferences.set(key, JSON.stringify(entry));
    } catch (error) {
      console.warn(`Error saving media rating cache: ${errorText(error)}`);
    }
  },

  forgetAll: () => forgetKeys(KEY),
};

function cacheKey(mediaType: string, mediaId: number): string {
  return `${KEY}${mediaType}_${mediaId}`;
}

async function readStored(key: string): Promise<MediaRatingData | null> {
  const text = await host().preferences.get<string>(key);
  const entry: unknown = text === null ? null : JSON.parse(text);
  if (!isJsonObject(entry) || !Number.isInteger(entry.timestamp)) return null;
  // The age is checked only here, on the way from the preferences; an entry of exactly seven days
  // still counts.
  if (isOlder(entry.timestamp as number, TIME_TO_LIVE)) {
    await host().preferences.remove(key);
    return null;
  }
  if (!isJsonObject(entry.rating)) return null;
  const rating = mediaRatingData(entry.rating);
  memoryCache.set(key, rating);
  return rating;
}
