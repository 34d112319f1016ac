import type { DatabaseContext } from '../database-context';
import type { EpisodeCacheEntity } from './episode-cache-entity';
import type { SeasonOfTitle } from './episode-daos';
import type { EpisodeItemEntity } from './episode-item-entity';

/** The episode lists of seasons, kept to spare new listings of the source. */
export function episodeOperations({ database }: DatabaseContext) {
  return {
    /** Takes the place of a row for the same season; answers the new id. */
    saveEpisodeCache: (cache: EpisodeCacheEntity) =>
      database.episodeCacheDao.insertEpisodeCache(cache),

    /** Answers how many rows changed: 0 when none has this id. */
    updateEpisodeCache: (cache: EpisodeCacheEntity) =>
      database.episodeCacheDao.updateEpisodeCache(cache),

    getEpisodeCache: (path: string, seasonNumber: number) =>
      database.episodeCacheDao.getEpisodeCache(path, seasonNumber),

    /** The lowest season first. */
    getAllEpisodeCacheByMediaId: (mediaId: number) =>
      database.episodeCacheDao.getAllEpisodeCacheByMediaId(mediaId),

    deleteAllEpisodeCache: () => database.episodeCacheDao.deleteAllEpisodeCache(),

    saveEpisodeItemList: (items: readonly EpisodeItemEntity[]) =>
      database.episodeItemDao.insertEpisodeItemList(items),

    getEpisodeItemsByCacheIdAndAvailable: (cacheId: number, isAvailable: boolean) =>
      database.episodeItemDao.getEpisodeItemsByCacheIdAndAvailable(cacheId, isAvailable),

    /** The first episodes that have a file; none when they were kept as those of another title. */
    getListedEpisodes: (season: SeasonOfTitle, { limit = -1 } = {}) =>
      database.episodeItemDao.getListedEpisodes(season, limit),
  };
}
