import { ScraperMediaDeletedEvent, ScraperMediaUpdatedEvent } from '../../app/events';
import type { RepositoryContext } from '../database-context';
import { userReports } from '../user/user-reports';
import type { FileSource } from './file-source';
import { RemovedFiles } from './removed-files';
import type { ScraperMediaEntity } from './scraper-media-entity';
import { titleKeyOf } from './title-key';

/** What the user takes out of the library: it stays out, and his other devices hear of it. */
export function removalOperations(context: RepositoryContext) {
  const { database, fire } = context;
  const dao = database.scraperMediaDao;
  const reports = userReports(context);

  async function allOfTitle(media: ScraperMediaEntity): Promise<ScraperMediaEntity[]> {
    const title = titleKeyOf(media);
    const rows = title && (await dao.getScraperMediaByMediaId(title.mediaId, title.mediaType));
    return rows?.length ? rows : [media];
  }

  return {
    /**
     * Removes every season, version and copy of a title, all or none of them; the files stay.
     * `isReported` tells whether each account has heard of it.
     */
    async removeTitle(media: ScraperMediaEntity): Promise<{ count: number; isReported: boolean }> {
      const rows = await allOfTitle(media);
      const paths = rows.map(({ path }) => path);
      await RemovedFiles.remember('video', paths);
      await dao.deleteScraperMediaByPaths(paths);
      fire(new ScraperMediaUpdatedEvent('video'));
      return { count: rows.length, isReported: await reports.removed(rows) };
    },

    /** The song's file stays, and so does what the account knows of it. */
    async removeSong(path: string): Promise<void> {
      await RemovedFiles.remember('music', [path]);
      await database.scraperMusicDao.deleteScraperMusicByPath(path);
      fire(new ScraperMediaUpdatedEvent('music'));
    },

    /** These have gone at their source. Fails when the backend cannot be told. */
    reportGoneFiles: (source: FileSource, paths: readonly string[]) =>
      reports.removedFolders(source, paths),

    /** Removes files, and folders with all that lies in them, by their keys. */
    async removeFromLibrary(
      source: { scraperType: string; connectionId: string | null; isReported: boolean },
      keys: readonly string[],
    ): Promise<void> {
      await RemovedFiles.remember('video', keys, { withContents: true });
      for (const key of keys) await dao.deleteScraperMediaByPathPattern(source.scraperType, key);
      if (source.isReported) await reports.removedFolders(source, keys);
      fire(new ScraperMediaDeletedEvent());
    },
  };
}
