/*
 * Recreates a database file of an earlier version, so that opening it can be tried with real
 * migrations. It starts from the written-out tables of version 3, puts the given rows in, runs the
 * SQL of the migrations up to the wanted version and then sets the version number. The starting
 * tables are spelled out here and not taken from the current schema, because they must stay as
 * they were when the entities change.
 */
import type { DatabaseDoor, SqlStatement } from '../../host/host';
import { migrations } from '../file/migrations';

/** What a file held at version 3: the oldest whose contents are still worth something. */
const version3 = [
  'CREATE TABLE TokenEntity (id INTEGER NOT NULL, accessToken TEXT NOT NULL, refreshToken TEXT NOT NULL, expiresIn INTEGER NOT NULL, PRIMARY KEY (id))',
  'CREATE TABLE RefreshToken115Entity (id INTEGER NOT NULL, accessToken TEXT NOT NULL, refreshToken TEXT NOT NULL, expiresIn INTEGER NOT NULL, updateTime INTEGER NOT NULL, PRIMARY KEY (id))',
  ...['baidu', 'aliyun'].map(
    (drive) =>
      `CREATE TABLE refresh_token_${drive} (id INTEGER PRIMARY KEY AUTOINCREMENT, access_token TEXT NOT NULL, refresh_token TEXT NOT NULL, expires_in INTEGER NOT NULL, update_time INTEGER NOT NULL)`,
  ),
  'CREATE TABLE scraper_media (path TEXT NOT NULL, overview TEXT, originalLanguage TEXT, originalTitle TEXT, video INTEGER, title TEXT, name TEXT, originalName TEXT, firstAirDate TEXT, genreIds TEXT, posterPath TEXT, backdropPath TEXT, mediaType TEXT, releaseDate TEXT, popularity REAL, voteAverage REAL, mediaId INTEGER, adult INTEGER, voteCount INTEGER, season INTEGER, seasonId INTEGER, seasonName TEXT, seasonsPoster TEXT, episode INTEGER, episodeCount INTEGER, totalSeasons INTEGER, definition INTEGER, castIds TEXT, crewIds TEXT, sourceType TEXT, frameRate TEXT, rating TEXT, watched INTEGER, posterUserPath TEXT, posterOption TEXT, posterDouban TEXT, posterSrc TEXT, backdropSrc TEXT, thirdId TEXT, thirdParentId TEXT, thirdPartId TEXT, onlineDetailLabel TEXT, remotePath TEXT, oldId INTEGER, originFileName TEXT, posterLocalPath TEXT, createdAt INTEGER, scraperType TEXT, tag TEXT, connectionId TEXT, collectionId INTEGER, collectionName TEXT, collectionBackdrop TEXT, collectionPoster TEXT, collectionBackdropsrc TEXT, collectionPostersrc TEXT, version INTEGER, PRIMARY KEY (path))',
  'CREATE TABLE scraper_media_history (id INTEGER PRIMARY KEY AUTOINCREMENT, mediaPath TEXT NOT NULL, watchedAt INTEGER NOT NULL, watchDuration INTEGER, totalDuration INTEGER, watchProgress REAL, deviceInfo TEXT, episode INTEGER, episodeName TEXT, allEpisode INTEGER, thirdPartId TEXT, FOREIGN KEY (mediaPath) REFERENCES scraper_media (path) ON UPDATE NO ACTION ON DELETE CASCADE)',
  'CREATE INDEX index_scraper_media_history_mediaPath ON scraper_media_history (mediaPath)',
  'CREATE INDEX index_scraper_media_history_watchedAt ON scraper_media_history (watchedAt)',
  'CREATE TABLE scraper_media_favorites (id INTEGER PRIMARY KEY AUTOINCREMENT, mediaPath TEXT NOT NULL, createdAt INTEGER NOT NULL, tags TEXT, notes TEXT, priority INTEGER, FOREIGN KEY (mediaPath) REFERENCES scraper_media (path) ON UPDATE NO ACTION ON DELETE CASCADE)',
  'CREATE UNIQUE INDEX index_scraper_media_favorites_mediaPath ON scraper_media_favorites (mediaPath)',
  'CREATE INDEX index_scraper_media_favorites_createdAt ON scraper_media_favorites (createdAt)',
  'CREATE TABLE scraper_task (id INTEGER PRIMARY KEY AUTOINCREMENT, taskId TEXT NOT NULL, sourceType TEXT NOT NULL, basePath TEXT NOT NULL, filePath TEXT NOT NULL, fileName TEXT NOT NULL, fileId TEXT NOT NULL, isDirectory INTEGER NOT NULL, isVideo INTEGER NOT NULL, fileSize TEXT, modifiedDate TEXT, createdAt INTEGER NOT NULL, updatedAt INTEGER, status TEXT NOT NULL, errorMessage TEXT)',
  'CREATE TABLE smb_connections (id TEXT, name TEXT NOT NULL, ip TEXT NOT NULL, domain TEXT, username TEXT, password TEXT, sharePath TEXT NOT NULL, createdAt INTEGER NOT NULL, updatedAt INTEGER, PRIMARY KEY (id))',
  'CREATE TABLE nfs_connections (id TEXT, name TEXT NOT NULL, ip TEXT NOT NULL, sharePath TEXT NOT NULL, createdAt INTEGER NOT NULL, updatedAt INTEGER, PRIMARY KEY (id))',
  'CREATE TABLE emby_connections (id TEXT, name TEXT NOT NULL, scheme TEXT NOT NULL, host TEXT NOT NULL, port INTEGER NOT NULL, username TEXT, password TEXT, apiKey TEXT, userId TEXT, accessToken TEXT, serverName TEXT, version TEXT, tokenExpiry INTEGER, createdAt INTEGER NOT NULL, updatedAt INTEGER, PRIMARY KEY (id))',
  'CREATE TABLE webdav_connections (id TEXT, name TEXT NOT NULL, url TEXT NOT NULL, username TEXT, password TEXT, token TEXT, createdAt INTEGER NOT NULL, path TEXT, PRIMARY KEY (id))',
  'CREATE TABLE zel_media_detail_info (path TEXT NOT NULL, detailInfoJson TEXT NOT NULL, PRIMARY KEY (path))',
];

/** Makes a file as a version of the app from 3 to 19 left it, begun at version 3. */
export async function makeOldDatabase(
  door: DatabaseDoor,
  version: number,
  rows: readonly SqlStatement[] = [],
): Promise<void> {
  // Takes the migrations that start below the wanted version: for 5, those from 3 and 4; for 3,
  // none from 3 on. The filter has no lower limit, so it counts on the list holding nothing older
  // than version 3, which the tables above already include.
  const steps = migrations.filter(({ from }) => from < version).flatMap(({ steps }) => steps);
  // Only steps written as SQL text are kept. Any other kind of step is left out, so what it would
  // do to the rows does not happen here, and a test must not expect its result.
  const statements = steps.flatMap((step) => (typeof step === 'string' ? [{ sql: step }] : []));
  // The file has to be open before the batch can reach it.
  await door.open('app_database.db');
  await door.batch([
    ...version3.map((sql) => ({ sql })),
    ...rows,
    ...statements,
    { sql: `PRAGMA user_version = ${version}` },
  ]);
}
