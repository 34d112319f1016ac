import {
  HistoryChange,
  ScraperMediaHistoryUpdatedEvent,
  ScraperMusicHistoryUpdatedEvent,
} from '../../app/events';
import type { RepositoryContext } from '../database-context';
import { DownloadPositions } from '../downloads/download-positions';
import type { ScraperMediaEntity } from '../library/scraper-media-entity';
import { userReports } from '../user/user-reports';
import { ScraperMediaHistoryEntity } from './scraper-media-history-entity';
import { ScraperMusicHistoryEntity } from './scraper-music-history-entity';

export interface HistoryWithMedia {
  history: ScraperMediaHistoryEntity;
  /** The library row of the played file; null where it may have gone. */
  media: ScraperMediaEntity | null;
}

/** How many of the latest rows are looked at for one entry of the recent list. */
const ROWS_PER_RECENT_ENTRY = 3;

/** Where the user stopped in each video. */
export function videoHistoryOperations(context: RepositoryContext) {
  const { database, fire } = context;
  const reports = userReports(context);
  const changed = (change: (typeof HistoryChange)[keyof typeof HistoryChange]) =>
    fire(new ScraperMediaHistoryUpdatedEvent(change));

  /** One entry per title, latest first: a series by the episode that was played last. */
  async function listTitles(rows: number, limit: number): Promise<HistoryWithMedia[]> {
    const dao = database.scraperMediaHistoryDao;
    const [played, media] = await Promise.all([
      dao.getLatestOfTitles(rows, limit),
      dao.getMediaOfLatestTitles(rows, limit),
    ]);
    const byPath = new Map(media.map((row) => [row.path, row]));
    return played.flatMap((history) => {
      const media = byPath.get(history.mediaPath);
      return media ? [{ history, media }] : [];
    });
  }

  return {
    getScraperMediaHistoryWithMedia: () => listTitles(-1, -1),

    /** As many as `getScraperMediaHistoryWithMedia` answers. */
    countScraperMediaHistoryWithMedia: () => database.scraperMediaHistoryDao.countTitles(),

    getRecentScraperMediaHistoryWithMedia: (count: number) =>
      listTitles(count * ROWS_PER_RECENT_ENTRY, count),

    /** The latest entry of a film or series. */
    async getScraperMediaHistoryWithMediaId(
      mediaId: number,
      mediaType: string | null,
    ): Promise<HistoryWithMedia | null> {
      const { scraperMediaHistoryDao: dao } = database;
      // Asked for side by side: a page waits for both.
      const [history, media] = await Promise.all([
        dao.getLatestByMediaId(mediaId, mediaType),
        dao.getLatestFileByMediaId(mediaId, mediaType),
      ]);
      return history && media && { history, media };
    },

    async getScraperMediaHistoryWithPath(path: string): Promise<HistoryWithMedia | null> {
      const [history] = await database.scraperMediaHistoryDao.getHistoryByMediaPath(path);
      if (!history) return null;
      return { history, media: await database.scraperMediaDao.getScraperMediaByPath(path) };
    },

    /** The user has watched something. Fails for a file that is not in the library. */
    async saveScraperMediaHistory(record: ScraperMediaHistoryEntity): Promise<void> {
      await database.scraperMediaHistoryDao.replaceHistory(record);
      changed(HistoryChange.saved);
      const media = await database.scraperMediaDao.getScraperMediaByPath(record.mediaPath);
      if (media) reports.played(media, record);
    },

    /** Takes over the server's history; where a file was played here since, ours stays. */
    async saveScraperMediaHistoryList(
      records: readonly ScraperMediaHistoryEntity[],
      askedAt = Date.now(),
    ): Promise<void> {
      const ours = await context.outbox.since('position', askedAt);
      const isNewer = ({ mediaPath, watchedAt }: ScraperMediaHistoryEntity) => {
        const own = ours.get(mediaPath);
        return !own || watchedAt > (own.change?.watchedAt ?? own.at);
      };
      const newer = records.filter(isNewer);
      const own = [...ours.values()].flatMap(({ change }) =>
        change ? ScraperMediaHistoryEntity.create(change) : [],
      );
      if (newer.length + own.length === 0) return;
      const isOlder = new Set(newer.map(({ mediaPath }) => mediaPath));
      await context.outbox.drop('position', (path) => isOlder.has(path));
      await database.scraperMediaHistoryDao.mergeHistory([...newer, ...own]);
      changed(HistoryChange.saved);
    },

    async deleteScraperMediaHistory(path: string, syncToServer = true): Promise<void> {
      if (syncToServer) reports.forgotPlayed(path);
      await DownloadPositions.forgetFilm(path);
      await database.scraperMediaHistoryDao.deleteHistoryByMediaPath(path);
      changed(HistoryChange.deleted);
    },

    /** `syncToServer`: the server first; when that fails, nothing has changed. */
    async clearAllScraperMediaHistory(syncToServer: boolean): Promise<void> {
      if (syncToServer) {
        await reports.clearPlayed();
        await DownloadPositions.forgetAll();
      }
      await database.scraperMediaHistoryDao.clearAllHistory();
      changed(HistoryChange.cleared);
    },
  };
}

/** Which tracks were played, and when last. */
export function musicHistoryOperations(context: RepositoryContext) {
  const { database } = context;
  const reports = userReports(context);
  const changed = () => context.fire(new ScraperMusicHistoryUpdatedEvent());

  return {
    getAllMusicHistory: () => database.scraperMusicHistoryDao.getAllHistory(),
    countPlayedMusic: () => database.scraperMusicHistoryDao.countHistory(),

    /** The played tracks, the last one first. */
    getHistoryMusic: () => database.scraperMusicDao.getHistoryMusic(),

    /** Fails for a track that is not in the library; answers the new row's id. */
    async saveMusicHistory(record: ScraperMusicHistoryEntity): Promise<number> {
      const track = await database.scraperMusicDao.getScraperMusicByPath(record.mediaPath);
      if (track) reports.playedMusic(track);
      const id = await database.scraperMusicHistoryDao.replaceHistory(record);
      changed();
      return id;
    },

    /** Leaves out tracks that are not in the library or have an entry; answers the new ids. */
    saveMusicHistoryList: (records: readonly ScraperMusicHistoryEntity[]) =>
      database.scraperMusicHistoryDao.insertHistoryList(records),

    /** Puts the server's list in the place of the last one; plays of files on the phone stay. */
    async replaceSyncedMusicHistory(
      records: readonly ScraperMusicHistoryEntity[],
      askedAt = Date.now(),
    ): Promise<void> {
      const ours = await context.outbox.since('playedSong', askedAt);
      const others = records.filter(({ mediaPath }) => !ours.has(mediaPath));
      const own = [...ours.values()].flatMap(({ change, at: watchedAt }) =>
        change ? ScraperMusicHistoryEntity.create({ ...change, watchedAt }) : [],
      );
      await database.scraperMusicHistoryDao.replaceSynced([...own, ...others], askedAt);
      changed();
    },

    async deleteMusicHistoryByMediaPath(path: string): Promise<void> {
      reports.forgotPlayedMusic(path);
      await database.scraperMusicHistoryDao.deleteHistoryByMediaPath(path);
      changed();
    },

    /** As `clearAllScraperMediaHistory`. */
    async clearAllMusicHistory(syncToServer: boolean): Promise<void> {
      if (syncToServer) await reports.clearPlayedMusic();
      await database.scraperMusicHistoryDao.clearAllHistory();
      changed();
    },
  };
}
