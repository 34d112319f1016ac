import { ScraperMediaDeletedEvent, ScraperMediaUpdatedEvent } from '../../app/events';
import type { RepositoryContext } from '../database-context';
import { followTitles } from '../history/played-titles';
import { userReports } from '../user/user-reports';
import { convertToScraperMediaEntity, type ScrapedFile } from './convert-to-scraper-media-entity';
import type { FileSource } from './file-source';
import { HandMatches } from './hand-matches';
import { type ScraperMediaEntity, scraperMediaTable } from './scraper-media-entity';
import { ZelMediaDetailInfo } from './zel-media-detail-info';

/** The video library. A limit counts files, before they are gathered to one row per title. */
export function mediaOperations(context: RepositoryContext) {
  const { database, fire, log, now, outbox } = context;
  const reports = userReports(context);
  const dao = database.scraperMediaDao;
  const songs = database.scraperMusicDao;

  return {
    /** For a quiet moment after the start: the first page of a title then opens at once. */
    prepareMediaLookup: () => dao.prepareLookup(),

    getScraperMediaByPath: (path: string) => dao.getScraperMediaByPath(path),
    /** Those of them that are in the library. */
    getScraperMediaByPaths: (paths: readonly string[]) => dao.getScraperMediaByPaths(paths),

    /** The source's own id of a file; what it means depends on the source. */
    getScraperMediaByThirdPartId: (thirdPartId: string, source: FileSource) =>
      dao.getScraperMediaByThirdPartId(thirdPartId, source),

    /** Every file of the film or series, lowest season first. */
    getScraperMediaByMediaId: (mediaId: number, mediaType: string | null) =>
      dao.getScraperMediaByMediaId(mediaId, mediaType),

    getAllScraperMedia: ({ limit = -1 } = {}) => dao.getAllScraperMedia(limit),

    getScraperMediaByType: (mediaType: string, limit: number) =>
      dao.getScraperMediaByType(mediaType, limit),

    getScraperMediaByScraperType: (scraperType: string, { limit = -1 } = {}) =>
      dao.getScraperMediaByScraperType(scraperType, limit),

    getScraperMediaByScraperTypeAndConnectionId: (
      scraperType: string,
      connectionId: string,
      { limit = -1 } = {},
    ) => dao.getScraperMediaByScraperTypeAndConnectionId(scraperType, connectionId, limit),

    /** Is the folder itself, or anything below it, in the library? */
    hasScraperMediaByPathPattern: (folder: string) => dao.hasScraperMediaByPathPattern(folder),

    /** Stores scanned files; none of them when one lacks its source type. */
    async saveScraperMediaList(files: readonly ScrapedFile[]): Promise<void> {
      await dao.insertScraperMediaList(
        files.map((file) => convertToScraperMediaEntity(file, now(), log)),
      );
    },
    saveScraperMediaEntityList: (rows: readonly ScraperMediaEntity[]) =>
      dao.insertScraperMediaList(rows),
    /** What the user's other devices have found: the phone keeps what it knows better. */
    async takeOverScraperMedia(
      rows: readonly ScraperMediaEntity[],
      askedAt = Date.now(),
    ): Promise<void> {
      const corrected = await outbox.since('title', askedAt);
      await dao.mergeScraperMediaList(
        rows.map((row) => corrected.get(row.path)?.change.media ?? row),
      );
    },
    getHighestMediaVersion: (source: FileSource) => dao.getHighestVersion(source),
    /** A few that the account's server does not know of. */
    getUntoldMedia: (source: FileSource, since: number) => dao.getUntold(source, since),
    noteToldMedia: (paths: readonly string[]) => dao.noteTold(paths),
    /**
     * Files get the titles that the user says they have, all at once. Where he stopped in them is
     * found under the new titles.
     */
    async correctMedia(rows: readonly ScraperMediaEntity[]): Promise<void> {
      await HandMatches.remember(rows.map(({ path }) => path));
      await database.connection.batch([
        ...rows.map((row) => scraperMediaTable.save(row)),
        followTitles(rows.map(({ path }) => path)),
      ]);
      fire(new ScraperMediaUpdatedEvent('video'));
      for (const row of rows) reports.corrected(row);
    },
    updateScraperMedia: (row: ScraperMediaEntity) => dao.insertScraperMediaList([row]),
    getSeasonCounts: (mediaIds: readonly number[]) => dao.getSeasonCounts(mediaIds),
    updateTotalSeasonsByMediaId: (mediaId: number, mediaType: string | null, seasons: number) =>
      dao.updateTotalSeasonsByMediaId(mediaId, mediaType, seasons),

    deleteScraperMediaByPath: (path: string) => dao.deleteScraperMediaByPath(path),
    async deleteScraperMediaByPaths(paths: readonly string[]): Promise<void> {
      await reports.dropCorrections(paths);
      await dao.deleteScraperMediaByPaths(paths);
    },
    /** Takes a folder, or several, and everything below out of the library. */
    async deleteScraperMediaByPathPattern(
      scraperType: string,
      folders: string | readonly string[],
    ): Promise<void> {
      const keys = [folders].flat();
      await reports.dropCorrections(keys, { withContents: true });
      await dao.deleteScraperMediaByPathPattern(scraperType, keys);
    },
    /** A share is gone, and what was found there with it: films and songs. */
    async deleteScraperMediaByConnectionId(connectionId: string): Promise<void> {
      await outbox.drop('title', (_, { media }) => media.connectionId === connectionId);
      await dao.deleteScraperMediaByConnectionId(connectionId);
      await songs.deleteScraperMusicByConnectionId(connectionId);
      fire(new ScraperMediaDeletedEvent());
    },
    /** The same for a drive. */
    async deleteScraperMediaByType(scraperType: string): Promise<void> {
      await outbox.drop('title', (_, { media }) => media.scraperType === scraperType);
      await dao.deleteScraperMediaByType(scraperType);
      await songs.deleteScraperMusicByType(scraperType);
      fire(new ScraperMediaDeletedEvent());
    },
    async deleteAllScraperMedia(): Promise<void> {
      await outbox.drop('title');
      await dao.deleteAllScraperMedia();
    },

    /** Keeps what the player told about the file's streams; an empty text forgets it. */
    setMediaTag: (path: string, tag: string) =>
      tag === '' ? dao.clearMediaTag(path) : dao.updateMediaTag(path, tag),
    updateMediaTag: (path: string, tag: string) => dao.updateMediaTag(path, tag),
    clearMediaTag: (path: string) => dao.clearMediaTag(path),

    saveZelMediaDetailInfo: (path: string, detailInfoJson: string) =>
      database.zelMediaDetailInfoDao.insert({ path, detailInfoJson }),
    /** Null when the file was never probed, or when what was stored cannot be read. */
    async getZelMediaDetailInfo(path: string): Promise<ZelMediaDetailInfo | null> {
      const stored = await database.zelMediaDetailInfoDao.getByPath(path);
      if (!stored) return null;
      try {
        return ZelMediaDetailInfo(JSON.parse(stored.detailInfoJson));
      } catch (error) {
        log(`Error parsing ZelMediaDetailInfo JSON: ${error}`);
        return null;
      }
    },
  };
}
