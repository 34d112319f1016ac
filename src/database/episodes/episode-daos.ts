/*
 * Stores episode lists in two levels: a row of `episode_cache` stands for a season, and rows of
 * `episode_item` point to it by `cacheId`. A season therefore has to be saved first, since its new
 * id goes into its episodes. Full rows are read by that id; the short form for lists finds the
 * season itself, by path, number and title.
 */
import type { Connection } from '../file/connection';
import { type EpisodeCacheEntity, episodeCacheTable } from './episode-cache-entity';
import { type EpisodeItemEntity, episodeItemTable } from './episode-item-entity';

export function episodeCacheDao(connection: Connection) {
  return {
    getAllEpisodeCacheByMediaId: (mediaId: number) =>
      connection.all(
        episodeCacheTable,
        'SELECT * FROM episode_cache WHERE mediaId = ?1 ORDER BY seasonNumber ASC',
        [mediaId],
      ),

    getEpisodeCache: (path: string, seasonNumber: number) =>
      connection.first(
        episodeCacheTable,
        'SELECT * FROM episode_cache WHERE path = ?1 AND seasonNumber = ?2',
        [path, seasonNumber],
      ),

    insertEpisodeCache: async (cache: EpisodeCacheEntity) =>
      (await connection.run(episodeCacheTable.replace(cache))).lastInsertRowid,

    updateEpisodeCache: async (cache: EpisodeCacheEntity) =>
      (await connection.run(episodeCacheTable.update(cache))).changes,

    deleteAllEpisodeCache: async () => {
      await connection.run('DELETE FROM episode_cache');
    },
  };
}

/** A folder keeps the episodes of the title for which it was taken when they were found. */
export type SeasonOfTitle = Pick<EpisodeCacheEntity, 'path' | 'seasonNumber' | 'mediaId'>;

/**
 * Both the selected columns and the type of the rows come from this list, so a field added here
 * reaches the query and its readers together.
 */
const LISTED = [
  'episodeNumber',
  'seasonNumber',
  'name',
  'stillPath',
  'stillPathSrc',
  'thirdPartId',
  'duration',
] as const;
type ListedEpisode = Pick<EpisodeItemEntity, (typeof LISTED)[number]>;

/**
 * The title check in `getListedEpisodes` counts a null or 0 `mediaId` as unknown and lets it pass
 * on either side. A season kept for 550 is found for 550, 0 or null; for 551 the subquery yields
 * no id, and so no episode matches. A negative limit means no limit in SQLite.
 */
export function episodeItemDao(connection: Connection) {
  return {
    /** An episode takes the place of the same one in the same list; answers the ids. */
    insertEpisodeItemList: async (items: readonly EpisodeItemEntity[]) => {
      const results = await connection.batch(items.map((item) => episodeItemTable.replace(item)));
      return results.map((result) => result.lastInsertRowid);
    },

    // The flag is bound as a number, 1 or 0, to match the comparison with 1 in
    // `getListedEpisodes`.
    getEpisodeItemsByCacheIdAndAvailable: (cacheId: number, isAvailable: boolean) =>
      connection.all(
        episodeItemTable,
        'SELECT * FROM episode_item WHERE cacheId = ?1 AND isAvailable = ?2 ORDER BY episodeNumber ASC',
        [cacheId, Number(isAvailable)],
      ),

    /** Only what lists show: people and stories are most of what is kept of an episode. */
    getListedEpisodes: (season: SeasonOfTitle, limit: number) =>
      connection.query<ListedEpisode>(
        `SELECT ${LISTED.join()} FROM episode_item WHERE isAvailable = 1 AND cacheId = (
           SELECT id FROM episode_cache WHERE path = ?1 AND seasonNumber = ?2
           AND (coalesce(mediaId, 0) = 0 OR coalesce(?3, 0) = 0 OR mediaId = ?3)
         ) ORDER BY episodeNumber ASC LIMIT ?4`,
        [season.path, season.seasonNumber, season.mediaId, limit],
      ),
  };
}
