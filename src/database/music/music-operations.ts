import type { DatabaseContext } from '../database-context';
import type { FileSource } from '../library/file-source';
import type { ScraperMusicEntity } from './scraper-music-entity';

/** The music library; a limit of -1 means all rows. */
export function musicOperations({ database }: DatabaseContext) {
  const dao = database.scraperMusicDao;

  return {
    getAllScraperMusic: (limit: number) => dao.getAllScraperMusic(limit),
    getScraperMusicByScraperType: (scraperType: string, limit: number) =>
      dao.getScraperMusicByScraperType(scraperType, limit),
    getScraperMusicByScraperTypeAndConnectionId: (
      scraperType: string,
      connectionId: string,
      limit: number,
    ) => dao.getScraperMusicByScraperTypeAndConnectionId(scraperType, connectionId, limit),
    getScraperMusicByPath: (path: string) => dao.getScraperMusicByPath(path),
    /** Is this song, or any below this folder, in the library? */
    hasMusicIn: (key: string) => dao.hasMusicIn(key),

    /** "%" and "_" in the keyword stand for any letters, as the search page offers. */
    searchScraperMusic: (keyword: string) => dao.searchScraperMusic(`%${keyword}%`),

    /** Songs whose names may have been read wrongly. */
    getOddlyNamedMusic: () => dao.getOddlyNamedMusic(),

    insertScraperMusic: (track: ScraperMusicEntity) => dao.insertScraperMusicList([track]),
    insertScraperMusicList: (tracks: readonly ScraperMusicEntity[]) =>
      dao.insertScraperMusicList(tracks),
    takeOverMusic: (tracks: readonly ScraperMusicEntity[]) => dao.mergeScraperMusicList(tracks),
    getHighestMusicVersion: (source: FileSource) => dao.getHighestVersion(source),
    /** A few that the account's server does not know of. */
    getUntoldMusic: (source: FileSource, since: number) => dao.getUntold(source, since),
    noteToldMusic: (paths: readonly string[]) => dao.noteTold(paths),
    insertNewMusic: (tracks: readonly ScraperMusicEntity[]) => dao.insertNewMusic(tracks),
    /** Changes nothing when the track is not in the library. */
    updateScraperMusic: (track: ScraperMusicEntity) => dao.updateScraperMusic(track),
    deleteScraperMusicByPath: (path: string) => dao.deleteScraperMusicByPath(path),
    deleteAllScraperMusic: () => dao.deleteAllScraperMusic(),
  };
}
