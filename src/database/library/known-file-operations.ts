import type { DatabaseContext } from '../database-context';
import type { FileSource } from './file-source';

/** Which of many files the libraries hold: one question for a whole folder. */
export function knownFileOperations({ database }: DatabaseContext) {
  const find = <T>(columns: string, table: string, paths: readonly string[]) =>
    database.connection.query<T>(
      `SELECT ${columns} FROM ${table} WHERE path IN (SELECT value FROM json_each(?1))`,
      [JSON.stringify(paths)],
    );

  return {
    /** The media types of the videos that are in the library, by their paths. */
    async getMediaTypesByPath(paths: readonly string[]): Promise<Map<string, string | null>> {
      type Row = { path: string; mediaType: string | null };
      const rows = await find<Row>('path, mediaType', 'scraper_media', paths);
      return new Map(rows.map(({ path, mediaType }) => [path, mediaType]));
    },

    /** Of these ids that a source gives its files, those of videos in the library. */
    async getKnownFileIds(source: FileSource, ids: readonly string[]): Promise<Set<string>> {
      const known = await database.scraperMediaDao.getKnownFileIds(source, ids);
      return new Set(known);
    },

    /** Without the songs of which nobody knows yet what they are: those have no length. */
    async getKnownMusicPaths(paths: readonly string[]): Promise<Set<string>> {
      type Row = { path: string; musicId: number | null; duration: number | null };
      const rows = await find<Row>('path, musicId, duration', 'scraper_music', paths);
      const known = rows.filter(({ musicId, duration }) => musicId !== null || duration !== null);
      return new Set(known.map(({ path }) => path));
    },
  };
}
