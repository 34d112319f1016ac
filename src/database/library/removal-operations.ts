import { ScraperMediaDeletedEvent, ScraperMediaUpdatedEvent } from '../../app/events';
import { groupBy } from '../../base/group-by';
import { errorText } from '../../base/mask-secrets';
import type { RepositoryContext } from '../database-context';
import { userReports } from '../user/user-reports';
import type { FileSource } from './file-source';
import { RemovedFiles } from './removed-files';
import type { ScraperMediaEntity } from './scraper-media-entity';
import { titleKeyOf } from './title-key';

/**
 * What the user takes out of the library: it stays out, on all his devices. The backend does it
 * first, and when that fails, nothing changes here. Told later, it would take along what other
 * devices have found since.
 */
export function removalOperations(context: RepositoryContext) {
  const { database, fire, log } = context;
  const dao = database.scraperMediaDao;
  const reports = userReports(context);

  async function allOfTitle(media: ScraperMediaEntity): Promise<ScraperMediaEntity[]> {
    const title = titleKeyOf(media);
    const rows = title && (await dao.getScraperMediaByMediaId(title.mediaId, title.mediaType));
    return rows?.length ? rows : [media];
  }

  function removeFiles(files: readonly ScraperMediaEntity[]): Promise<void> {
    const paths = files.map(({ path }) => path);
    return RemovedFiles.remove('video', paths, {}, async () => {
      const isEverywhere = await reports.remove(files[0]!, paths, 'delete');
      await reports.dropCorrections(paths);
      await dao.deleteScraperMediaByPaths(paths);
      return isEverywhere;
    });
  }

  return {
    /**
     * Removes every season, version and copy of a title; the files stay. Each account is asked for
     * its own: `left` counts the files of those that did not do it. Fails when none did.
     */
    async removeTitle(media: ScraperMediaEntity): Promise<{ count: number; left: number }> {
      const rows = await allOfTitle(media);
      // A share's connection is its account, so two shares of one kind are two groups.
      const groups = groupBy(rows, ({ scraperType, connectionId }) =>
        JSON.stringify([scraperType, connectionId]),
      );
      let count = 0;
      try {
        for (const files of groups.values()) {
          await removeFiles(files);
          count += files.length;
        }
      } catch (error) {
        if (count === 0) throw error;
        log(`removeTitle: ${errorText(error)}`);
      }
      fire(new ScraperMediaUpdatedEvent('video'));
      return { count, left: rows.length - count };
    },

    /** The files stay, and so does what the account knows of them. */
    async removeSongs(paths: readonly string[]): Promise<void> {
      await RemovedFiles.remove('music', paths, {}, async () => {
        await database.scraperMusicDao.deleteScraperMusicByPaths(paths);
        return false;
      });
      fire(new ScraperMediaUpdatedEvent('music'));
    },

    /** The same by the keys of songs, and of folders with all that lies in them. */
    async removeSongsIn(keys: readonly string[]): Promise<void> {
      await RemovedFiles.remove('music', keys, { withContents: true }, async () => {
        await database.scraperMusicDao.deleteMusicIn(keys);
        return false;
      });
      fire(new ScraperMediaUpdatedEvent('music'));
    },

    /**
     * These have left the library before. Never fails: a backend that is not told lists them again,
     * and the next refresh finds once more that they are gone.
     */
    async reportGoneFiles(source: FileSource, paths: readonly string[]): Promise<void> {
      try {
        await reports.remove(source, paths, 'pathDelete');
      } catch (error) {
        log(`reportGoneFiles: ${errorText(error)}`);
      }
    },

    /** Removes files, and folders with all that lies in them, by their keys. */
    async removeFromLibrary(
      source: { scraperType: string; connectionId: string | null; isReported: boolean },
      keys: readonly string[],
    ): Promise<void> {
      await RemovedFiles.remove('video', keys, { withContents: true }, async () => {
        const isEverywhere =
          source.isReported && (await reports.remove(source, keys, 'pathDelete'));
        await reports.dropCorrections(keys, { withContents: true });
        await dao.deleteScraperMediaByPathPattern(source.scraperType, keys);
        return isEverywhere;
      });
      fire(new ScraperMediaDeletedEvent());
    },
  };
}
