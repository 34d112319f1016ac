import { createEpisode, type Episode, episodeCrew, episodeGuestStar } from '../backend/episodes';
import { type Codec, list } from '../base/json-readers';
import type { DatabaseRepository } from '../database/database-repository';
import { EpisodeCacheEntity } from '../database/episodes/episode-cache-entity';
import { EpisodeItemEntity } from '../database/episodes/episode-item-entity';

const LIFETIME = 86_400_000;

/** The season of one series folder, and where the folder lies. */
export interface SeasonPlace {
  /** The media path key of the folder. */
  path: string;
  seasonNumber: number;
  scraperType: string;
  connectionId: string | null;
  mediaId: number | null;
}

export interface SeasonEpisodes {
  allEpisodes: Episode[];
  /** Those of which the source has a file. */
  availableEpisodes: Episode[];
}

export type EpisodeLibrary = Pick<
  DatabaseRepository,
  | 'saveEpisodeCache'
  | 'updateEpisodeCache'
  | 'getEpisodeCache'
  | 'getAllEpisodeCacheByMediaId'
  | 'saveEpisodeItemList'
  | 'getEpisodeItemsByCacheIdAndAvailable'
>;

/**
 * Keeps the episodes of each season that was looked at, so that neither the backend nor the source
 * is asked again each time. Nothing here fails: who gets no answer asks them.
 */
export class EpisodeCacheHelper {
  constructor(private readonly library: EpisodeLibrary) {}

  /** Adds to what is kept; an episode that is missing this time stays. Two lists or nothing. */
  saveEpisodeCache(season: SeasonPlace, episodes: SeasonEpisodes): Promise<void> {
    const { allEpisodes, availableEpisodes } = episodes;
    return orElse(undefined, async () => {
      if (allEpisodes.length === 0 || availableEpisodes.length === 0) return;
      const cacheId = await this.#saveSeason(season);
      await this.#saveList(cacheId, false, allEpisodes);
      await this.#saveList(cacheId, true, availableEpisodes);
    });
  }

  getEpisodeCache(path: string, seasonNumber: number): Promise<SeasonEpisodes | null> {
    return orElse(null, async () => {
      const cache = await this.library.getEpisodeCache(path, seasonNumber);
      if (cache === null) return null;
      const [all, available] = await Promise.all([
        this.library.getEpisodeItemsByCacheIdAndAvailable(cache.id!, false),
        this.library.getEpisodeItemsByCacheIdAndAvailable(cache.id!, true),
      ]);
      return {
        allEpisodes: all.map(entityToEpisode),
        availableEpisodes: available.map(entityToEpisode),
      };
    });
  }

  hasEpisodeCache(path: string, seasonNumber: number): Promise<boolean> {
    return orElse(false, async () => {
      return (await this.library.getEpisodeCache(path, seasonNumber)) !== null;
    });
  }

  /** True also when there is none. */
  isCacheExpired(path: string, seasonNumber: number): Promise<boolean> {
    return orElse(true, async () => {
      const cache = await this.library.getEpisodeCache(path, seasonNumber);
      return cache === null || Date.now() > (cache.updatedAt ?? cache.createdAt) + LIFETIME;
    });
  }

  /** Loads a season anew while the page goes on with what it has. */
  updateCacheAsync(
    season: SeasonPlace,
    loadAll: () => Promise<Episode[]>,
    loadAvailable: (allEpisodes: Episode[]) => Promise<Episode[]>,
  ): Promise<void> {
    return orElse(undefined, async () => {
      const allEpisodes = await loadAll();
      const availableEpisodes = await loadAvailable(allEpisodes);
      await this.saveEpisodeCache(season, { allEpisodes, availableEpisodes });
    });
  }

  /** The seasons of a series of which anything is kept, the lowest first. */
  getCacheSeasonNumbersByMediaId(mediaId: number): Promise<number[]> {
    return orElse([], async () => {
      const caches = await this.library.getAllEpisodeCacheByMediaId(mediaId);
      return [...new Set(caches.map(({ seasonNumber }) => seasonNumber))];
    });
  }

  async #saveSeason(season: SeasonPlace): Promise<number> {
    const now = Date.now();
    const known = await this.library.getEpisodeCache(season.path, season.seasonNumber);
    const createdAt = known?.createdAt ?? now;
    const row = EpisodeCacheEntity.create({ ...season, id: known?.id, createdAt, updatedAt: now });
    if (row.id === null) return this.library.saveEpisodeCache(row);
    await this.library.updateEpisodeCache(row);
    return row.id;
  }

  async #saveList(cacheId: number, isAvailable: boolean, episodes: Episode[]): Promise<void> {
    const known = await this.library.getEpisodeItemsByCacheIdAndAvailable(cacheId, isAvailable);
    const ids = new Map(known.map(({ episodeNumber, id }) => [episodeNumber, id]));
    const rows = episodes
      .filter(({ episodeNumber }) => episodeNumber !== null)
      .map((episode) => ({
        ...episodeToEntity(episode, cacheId, isAvailable),
        id: ids.get(episode.episodeNumber) ?? null,
      }));
    if (rows.length > 0) await this.library.saveEpisodeItemList(rows);
  }
}

async function orElse<T>(value: T, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    console.error('The episode cache: ', error);
    return value;
  }
}

const crewList = list(episodeCrew);
const guestStarList = list(episodeGuestStar);

function episodeToEntity(
  { id, crew, guestStars, ...same }: Episode,
  cacheId: number,
  isAvailable: boolean,
): EpisodeItemEntity {
  return EpisodeItemEntity.create({
    ...same,
    cacheId,
    isAvailable,
    episodeId: id,
    crewJson: crew && JSON.stringify(crewList.write(crew)),
    guestStarsJson: guestStars && JSON.stringify(guestStarList.write(guestStars)),
  });
}

function entityToEpisode(row: EpisodeItemEntity): Episode {
  const { id, cacheId, isAvailable, episodeId, crewJson, guestStarsJson, ...same } = row;
  return createEpisode({
    ...same,
    id: episodeId,
    crew: readList(crewList, crewJson),
    guestStars: readList(guestStarList, guestStarsJson),
  });
}

/** A text that is no such list costs the episode only these people. */
function readList<T>(read: Codec<T[] | null, never>, json: string | null): T[] | null {
  if (!json) return null;
  try {
    return read(JSON.parse(json));
  } catch (error) {
    console.warn('The people of an episode cannot be read: ', error);
    return null;
  }
}
