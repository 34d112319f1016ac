import { FavoritesUpdatedEvent } from '../../app/events';
import type { RepositoryContext } from '../database-context';
import { onePerTitle } from '../library/one-per-title';
import type { ScraperMusicEntity } from '../music/scraper-music-entity';
import { userReports } from '../user/user-reports';
import type { Waiting } from '../user/waiting-changes';
import { ScraperMediaFavoriteEntity } from './scraper-media-favorite-entity';
import { ScraperMusicFavoriteEntity } from './scraper-music-favorite-entity';

/** The user's favourites among videos and music. */
export function favoriteOperations(context: RepositoryContext) {
  const { database } = context;
  const reports = userReports(context);

  return {
    /** One row per title, the latest favourite first. */
    getFavoriteMedia: async () => onePerTitle(await database.scraperMediaDao.getFavoriteMedia()),

    /** By any file of the title: a new season or copy of a favourite is one, too. */
    isFavorite: async (path: string): Promise<boolean> =>
      (await database.scraperMediaFavoriteDao.isFavorite(path)) ||
      (await database.scraperMediaDao.getOtherFavorites(path)).length > 0,

    /** Fails for a file that is a favourite already or not in the library. */
    async insertFavorite(favorite: ScraperMediaFavoriteEntity): Promise<number> {
      const id = await database.scraperMediaFavoriteDao.insertFavorite(favorite);
      const media = await database.scraperMediaDao.getScraperMediaByPath(favorite.mediaPath);
      if (media) reports.liked(media);
      return id;
    },

    /** Leaves out files that are not in the library or are favourites; answers the new ids. */
    insertFavoriteList: (favorites: readonly ScraperMediaFavoriteEntity[]) =>
      database.scraperMediaFavoriteDao.insertFavoriteList(favorites),

    /**
     * Puts the server's list in the place of the last one. The server knows none of the files on
     * the phone itself, so those stay favourites; and it may not have heard of the latest hearts.
     */
    async replaceSyncedFavorites(
      favorites: readonly ScraperMediaFavoriteEntity[],
      askedAt = Date.now(),
    ): Promise<void> {
      const ours = await context.outbox.since('heart', askedAt);
      const own = hearted(ours).map((liked) => ScraperMediaFavoriteEntity.create(liked));
      const others = favorites.filter(({ mediaPath }) => !ours.has(mediaPath));
      await database.scraperMediaFavoriteDao.replaceSynced([...own, ...others], askedAt);
      context.fire(new FavoritesUpdatedEvent());
    },

    /** Also from the title's other files, by which it would still be a favourite. */
    async deleteFavoriteByMediaPath(path: string): Promise<void> {
      const paths = [path, ...(await database.scraperMediaDao.getOtherFavorites(path))];
      for (const each of paths) reports.unliked(each);
      await database.scraperMediaFavoriteDao.deleteFavorites(paths);
    },

    /** Empties the list of this phone only. */
    clearAllFavorites: (_syncToServer: false) =>
      database.scraperMediaFavoriteDao.clearAllFavorites(),

    getFavoriteMusic: () => database.scraperMusicDao.getFavoriteMusic(),

    isMusicFavorite: (path: string) => database.scraperMusicFavoriteDao.isFavorite(path),

    /** Answers the new row's id, or 0 for a track that is not in the library. */
    async insertMusicFavorite(favorite: ScraperMusicFavoriteEntity): Promise<number> {
      const track = await database.scraperMusicDao.getScraperMusicByPath(favorite.mediaPath);
      if (!track) return 0;
      reports.likedMusic(track);
      return database.scraperMusicFavoriteDao.insertFavorite(favorite);
    },

    /** All at once, and the backend hears of each. */
    async likeSongs(tracks: readonly ScraperMusicEntity[], createdAt: number): Promise<void> {
      const favorites = tracks.map(({ path: mediaPath }) =>
        ScraperMusicFavoriteEntity.create({ mediaPath, createdAt }),
      );
      await database.scraperMusicFavoriteDao.insertFavoriteList(favorites);
      for (const track of tracks) reports.likedMusic(track);
    },
    async unlikeSongs(paths: readonly string[]): Promise<void> {
      await database.scraperMusicFavoriteDao.deleteFavorites(paths);
      for (const path of paths) reports.unlikedMusic(path);
    },

    insertMusicFavoriteList: (favorites: readonly ScraperMusicFavoriteEntity[]) =>
      database.scraperMusicFavoriteDao.insertFavoriteList(favorites),

    async replaceSyncedMusicFavorites(
      favorites: readonly ScraperMusicFavoriteEntity[],
      askedAt = Date.now(),
    ): Promise<void> {
      const ours = await context.outbox.since('songHeart', askedAt);
      const own = hearted(ours).map((liked) => ScraperMusicFavoriteEntity.create(liked));
      const others = favorites.filter(({ mediaPath }) => !ours.has(mediaPath));
      await database.scraperMusicFavoriteDao.replaceSynced([...own, ...others], askedAt);
    },

    async deleteMusicFavoriteByMediaPath(path: string): Promise<void> {
      reports.unlikedMusic(path);
      await database.scraperMusicFavoriteDao.deleteFavoriteByMediaPath(path);
    },

    clearAllMusicFavorites: (_syncToServer: false) =>
      database.scraperMusicFavoriteDao.clearAllFavorites(),
  };
}

/** Those that were given, not taken away. */
function hearted(ours: ReadonlyMap<string, Waiting<'heart' | 'songHeart'>>) {
  return [...ours.values()].flatMap(({ name: mediaPath, change, at: createdAt }) =>
    change ? { mediaPath, createdAt } : [],
  );
}
