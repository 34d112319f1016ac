/*
 * Builds the same set of favourite queries for two tables, one of videos and one of music. Rows
 * are found by `mediaPath`, and single files are all this layer knows: it doesn't gather the files
 * of a title. A single insert is strict, while the list inserts skip rows that can't be added.
 */
import type { Connection } from '../file/connection';
import { insertedIds } from '../file/inserted-ids';
import { deleteSynced } from '../file/synced-rows';
import {
  type ScraperMediaFavoriteEntity,
  scraperMediaFavoriteTable,
} from './scraper-media-favorite-entity';
import { scraperMusicFavoriteTable } from './scraper-music-favorite-entity';

/**
 * The music table is passed under this type too, so its columns have to stay compatible with those
 * of the video table.
 */
type FavoriteTable = typeof scraperMediaFavoriteTable;

export function scraperMediaFavoriteDao(connection: Connection) {
  return favoriteDao(connection, scraperMediaFavoriteTable);
}

export function scraperMusicFavoriteDao(connection: Connection) {
  return favoriteDao(connection, scraperMusicFavoriteTable);
}

/** Videos and music keep their favourites alike. */
function favoriteDao(connection: Connection, table: FavoriteTable) {
  return {
    // EXISTS gives one row holding 0 or 1, even when nothing matches.
    isFavorite: async (path: string) => {
      const rows = await connection.query<{ found: number }>(
        `SELECT EXISTS(SELECT 1 FROM ${table.name} WHERE mediaPath = ?1) AS found`,
        [path],
      );
      return rows[0]?.found === 1;
    },

    insertFavorite: async (favorite: ScraperMediaFavoriteEntity) =>
      (await connection.run(table.insert(favorite))).lastInsertRowid,

    /** Leaves out files that are not in the library or are favourites; answers the new ids. */
    insertFavoriteList: async (favorites: readonly ScraperMediaFavoriteEntity[]) =>
      insertedIds(
        await connection.batch(favorites.map((favorite) => table.insertMissing(favorite))),
      ),

    /** The server's list takes the place of the one before. */
    replaceSynced: async (favorites: readonly ScraperMediaFavoriteEntity[], askedAt: number) => {
      // The delete has to come first. Otherwise a path that is still listed would be skipped as
      // already present, and then be removed with the old rows.
      await connection.batch([
        deleteSynced(table, 'createdAt', askedAt),
        ...favorites.map((favorite) => table.insertMissing(favorite)),
      ]);
    },

    deleteFavoriteByMediaPath: async (path: string) => {
      await connection.run(`DELETE FROM ${table.name} WHERE mediaPath = ?1`, [path]);
    },

    // The paths travel as one JSON array in a single parameter, so their number doesn't run into
    // SQLite's limit on parameters. An empty list deletes nothing.
    deleteFavorites: async (paths: readonly string[]) => {
      await connection.run(
        `DELETE FROM ${table.name} WHERE mediaPath IN (SELECT value FROM json_each(?1))`,
        [JSON.stringify(paths)],
      );
    },

    clearAllFavorites: async () => {
      await connection.run(`DELETE FROM ${table.name}`);
    },
  };
}
