import type { DatabaseContext } from '../database-context';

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

    async getKnownMusicPaths(paths: readonly string[]): Promise<Set<string>> {
      const rows = await find<{ path: string }>('path', 'scraper_music', paths);
      return new Set(rows.map(({ path }) => path));
    },
  };
}
