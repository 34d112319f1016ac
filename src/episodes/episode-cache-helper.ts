import { compareShallow } from 'mobx';
import { createEpisode, type Episode, episodeCrew, episodeGuestStar } from '../backend/episodes';
import { runGivingWay } from '../base/give-way';
import { isOlder } from '../base/is-older';
import { type Codec, list } from '../base/json-readers';
import { mapInSteps } from '../base/steps';
import type { DatabaseRepository } from '../database/database-repository';
import { EpisodeCacheEntity } from '../database/episodes/episode-cache-entity';
import type { SeasonOfTitle } from '../database/episodes/episode-daos';
import { EpisodeItemEntity } from '../database/episodes/episode-item-entity';

const LIFETIME = 86_400_000;
const ROWS_AT_ONCE = 200;

/** The season of one series folder, and where the folder lies. */
export interface SeasonPlace {
  /** The media path key of the folder. */
  path: string;
  seasonNumber: number;
  scraperType: string | null;
  connectionId: string | null;
  mediaId: number | null;
}

interface SeasonEpisodes {
  allEpisodes: Episode[];
  /** Those of which the source has a file. */
  availableEpisodes: Episode[];
}

type EpisodeLibrary = Pick<
  DatabaseRepository,
  | 'saveEpisodeCache'
  | 'updateEpisodeCache'
  | 'getEpisodeCache'
  | 'getAllEpisodeCacheByMediaId'
  | 'saveEpisodeItemList'
  | 'getEpisodeItemsByCacheIdAndAvailable'
  | 'getListedEpisodes'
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

  /** Null also when the episodes were kept while the folder was taken for another title. */
  getEpisodeCache(season: SeasonOfTitle): Promise<SeasonEpisodes | null> {
    return orElse(null, async () => {
      const cache = await this.#findSeason(season);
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

  /** Only the episodes that have a file, and of each only what lists show. */
  getListedEpisodes(season: SeasonOfTitle, { limit = -1 } = {}): Promise<Episode[]> {
    return orElse([], async () => {
      const rows = await this.library.getListedEpisodes(season, { limit });
      return rows.map(createEpisode);
    });
  }

  /** True also when there is none. */
  isCacheExpired(season: SeasonOfTitle): Promise<boolean> {
    return orElse(true, async () => {
      const cache = await this.#findSeason(season);
      return cache === null || isOlder(cache.updatedAt ?? cache.createdAt, LIFETIME);
    });
  }

  /** The seasons of a series of which anything is kept, and their folders; the lowest first. */
  getCacheSeasonsByMediaId(mediaId: number): Promise<SeasonOfTitle[]> {
    return orElse([], () => this.library.getAllEpisodeCacheByMediaId(mediaId));
  }

  async #findSeason({ path, seasonNumber, mediaId }: SeasonOfTitle) {
    const cache = await this.library.getEpisodeCache(path, seasonNumber);
    const isOthers = cache?.mediaId && mediaId && cache.mediaId !== mediaId;
    return isOthers ? null : cache;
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

  /** Most of what comes again is known already and need not be written. */
  async #saveList(cacheId: number, isAvailable: boolean, episodes: Episode[]): Promise<void> {
    const known = await this.library.getEpisodeItemsByCacheIdAndAvailable(cacheId, isAvailable);
    const byNumber = new Map(known.map((row) => [row.episodeNumber, row]));
    const numbered = episodes.filter(({ episodeNumber }) => episodeNumber !== null);
    const toRow = (episode: Episode) => {
      const old = byNumber.get(episode.episodeNumber);
      const row = { ...episodeToEntity(episode, cacheId, isAvailable), id: old?.id ?? null };
      return old && compareShallow(old, row) ? [] : [row];
    };
    const rows = (await runGivingWay(mapInSteps(numbered, toRow))).flat();
    for (let start = 0; start < rows.length; start += ROWS_AT_ONCE) {
      await this.library.saveEpisodeItemList(rows.slice(start, start + ROWS_AT_ONCE));
    }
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
