/**
 * The way from each older version of the file to the next. These texts stay as they are, whatever
 * becomes of the tables later: they must fit the files that old versions of the app left behind.
 */
export interface Migration {
  /**
   * The version of the file that these steps start from; they lead to the next higher one. The
   * entry with 12 turns a file of version 12 into one of version 13. The list below has one entry
   * for each version from 3 to 19, so the last leads to 20, and a file of version 3 needs all
   * seventeen. None of the steps writes the new version number into the file; that is left to
   * whoever runs them.
   */
  from: number;
  /** SQL in order, with the lines for the console between them. */
  steps: readonly (string | { log: string })[];
  /** The line before a failure's text; some versions keep quiet. */
  failure?: string;
}

/**
 * Shared by the entries from 6 to 14; the ones before and after have no such line. It ends in a
 * colon and a space because the text of the error follows it.
 */
const failure = '❌ 数据库迁移失败: ';
/**
 * Makes a console line an object, since a bare string among the steps counts as SQL. The place in
 * the list matters: a line such as "   ✓ 旧表已删除" comes after the DROP that it reports, so it must
 * not move ahead of its statement. The entries from 15 on have no such lines.
 */
const log = (line: string) => ({ log: line });

/**
 * The columns of both jellyfin_connections (from 8) and flybull_connections (from 9). An edit here
 * would rewrite two old steps at once, and only for files that have yet to pass them: files that
 * already did would keep the former columns, and two files of the same version would differ. A new
 * column therefore needs an ALTER TABLE in a new entry at the end. The columns for user name,
 * password, keys and tokens may be null, so a connection can be stored without them.
 */
const mediaServerColumns =
  'id TEXT PRIMARY KEY, name TEXT NOT NULL, scheme TEXT NOT NULL, host TEXT NOT NULL, port INTEGER NOT NULL, username TEXT, password TEXT, apiKey TEXT, userId TEXT, accessToken TEXT, serverName TEXT, version TEXT, tokenExpiry INTEGER, createdAt INTEGER NOT NULL, updatedAt INTEGER';
/**
 * The columns of RefreshToken123Entity (from 7) and RefreshTokenGuangyaEntity (from 16); as above,
 * a later change belongs in a new entry, not here. No column may be null, so a row can only be
 * stored with both tokens and both times. An INTEGER PRIMARY KEY is SQLite's own row number: an
 * insert may choose it, and saving under the same id meets the existing row instead of adding a
 * second one.
 */
const driveTokenColumns =
  'id INTEGER PRIMARY KEY NOT NULL, accessToken TEXT NOT NULL, refreshToken TEXT NOT NULL, expiresIn INTEGER NOT NULL, updateTime INTEGER NOT NULL';
/**
 * Used from 6 and again from 10. Both entries drop episode_cache, and SQLite drops a table's
 * indices along with it, so they have to be made anew, after the new table exists. The unique one
 * allows one row for each path and season: ("a", 1) and ("a", 2) can stand side by side, a second
 * ("a", 1) is refused. Before version 7 the pair was mediaId and seasonNumber. The copied rows
 * from 10 fit, as the same index already held for them in version 7.
 */
const episodeCacheIndices = [
  'CREATE UNIQUE INDEX IF NOT EXISTS index_episode_cache_path_seasonNumber ON episode_cache (path, seasonNumber)',
  'CREATE INDEX IF NOT EXISTS index_episode_cache_path ON episode_cache (path)',
  'CREATE INDEX IF NOT EXISTS index_episode_cache_mediaId ON episode_cache (mediaId)',
  'CREATE INDEX IF NOT EXISTS index_episode_cache_createdAt ON episode_cache (createdAt)',
];

/**
 * Later entries build on earlier ones: 15 refers to scraper_music from 14, 17 extends it, and 19
 * extends download_task from 18. SQLite has no IF NOT EXISTS for ADD COLUMN, so those steps fail
 * on a file that has passed them already. Existing rows get null in added columns. The entry from
 * 6 throws the cached episodes away; the one from 10 keeps the rows and their ids by way of a
 * backup table, but not their JSON, so episode_item starts empty. Its INSERT names no columns: the
 * SELECT must list them in the order of the new table.
 */
export const migrations: readonly Migration[] = [
  {
    from: 3,
    steps: [
      log('数据库版本从3升级到4，添加episode_cache表'),
      'CREATE TABLE IF NOT EXISTS episode_cache (id INTEGER PRIMARY KEY AUTOINCREMENT, mediaId INTEGER NOT NULL, seasonNumber INTEGER NOT NULL, episodesJson TEXT NOT NULL, availableEpisodesJson TEXT NOT NULL, createdAt INTEGER NOT NULL, updatedAt INTEGER, scraperType TEXT, connectionId TEXT, UNIQUE (mediaId, seasonNumber))',
      'CREATE INDEX IF NOT EXISTS index_episode_cache_mediaId ON episode_cache (mediaId)',
      'CREATE INDEX IF NOT EXISTS index_episode_cache_createdAt ON episode_cache (createdAt)',
      log('episode_cache表创建完成'),
    ],
  },
  {
    from: 4,
    steps: [
      log('数据库版本从4升级到5，添加country字段'),
      'ALTER TABLE scraper_media ADD COLUMN country TEXT',
      log('country字段添加完成'),
    ],
  },
  {
    from: 5,
    steps: [
      log('数据库版本从5升级到6，添加folder_sync_tracker表'),
      'CREATE TABLE IF NOT EXISTS folder_sync_tracker (id INTEGER PRIMARY KEY AUTOINCREMENT, scraperType TEXT NOT NULL, connectionId TEXT, folderId TEXT NOT NULL, folderName TEXT, folderPath TEXT, lastSyncTime INTEGER NOT NULL, videoFiles INTEGER, createdAt INTEGER NOT NULL, updatedAt INTEGER NOT NULL, UNIQUE (scraperType, connectionId, folderId))',
      'CREATE INDEX IF NOT EXISTS index_folder_tracker_lookup ON folder_sync_tracker (scraperType, connectionId)',
      'CREATE INDEX IF NOT EXISTS index_folder_tracker_folder ON folder_sync_tracker (folderId)',
      'CREATE INDEX IF NOT EXISTS index_folder_tracker_time ON folder_sync_tracker (lastSyncTime)',
      log('folder_sync_tracker表创建完成'),
    ],
  },
  {
    from: 6,
    failure,
    steps: [
      log('📦 开始数据库迁移: v6 -> v7'),
      log('⚠️  重建 episode_cache 表（主键从 mediaId 改为 path）'),
      'DROP TABLE IF EXISTS episode_cache',
      log('   ✓ 旧表已删除'),
      'CREATE TABLE IF NOT EXISTS episode_cache (id INTEGER PRIMARY KEY AUTOINCREMENT, path TEXT NOT NULL, mediaId INTEGER, seasonNumber INTEGER NOT NULL, episodesJson TEXT NOT NULL, availableEpisodesJson TEXT NOT NULL, createdAt INTEGER NOT NULL, updatedAt INTEGER, scraperType TEXT, connectionId TEXT)',
      log('   ✓ 新表已创建'),
      ...episodeCacheIndices,
      log('   ✓ 索引已创建'),
      log('✅ episode_cache 表迁移完成'),
      log('✅ 数据库迁移完成: v6 -> v7'),
    ],
  },
  {
    from: 7,
    failure,
    steps: [
      log('📦 开始数据库迁移: v7 -> v8'),
      log('⚠️  添加 123网盘 token 表'),
      `CREATE TABLE IF NOT EXISTS RefreshToken123Entity (${driveTokenColumns})`,
      log('   ✓ RefreshToken123Entity 表已创建'),
      log('✅ 数据库迁移完成: v7 -> v8'),
    ],
  },
  {
    from: 8,
    failure,
    steps: [
      log('📦 开始数据库迁移: v8 -> v9'),
      log('⚠️  添加 Jellyfin 连接表'),
      `CREATE TABLE IF NOT EXISTS jellyfin_connections (${mediaServerColumns})`,
      log('✅ Jellyfin 连接表创建完成'),
      log('✅ 数据库迁移完成: v8 -> v9'),
    ],
  },
  {
    from: 9,
    failure,
    steps: [
      log('📦 开始数据库迁移: v9 -> v10'),
      log('⚠️  添加 Flybull 连接表'),
      `CREATE TABLE IF NOT EXISTS flybull_connections (${mediaServerColumns})`,
      log('✅ Flybull 连接表创建完成'),
      log('✅ 数据库迁移完成: v9 -> v10'),
    ],
  },
  {
    from: 10,
    failure,
    steps: [
      log('📦 开始数据库迁移: v10 -> v11'),
      log('⚠️  将剧集信息从JSON改为数据库表存储'),
      'CREATE TABLE IF NOT EXISTS episode_item (id INTEGER PRIMARY KEY AUTOINCREMENT, cacheId INTEGER NOT NULL, isAvailable INTEGER NOT NULL, episodeNumber INTEGER, seasonNumber INTEGER, episodeType TEXT, productionCode TEXT, overview TEXT, showId INTEGER, runtime INTEGER, stillPath TEXT, stillPathSrc TEXT, airDate TEXT, voteAverage REAL, name TEXT, episodeId INTEGER, voteCount INTEGER, thirdPartId TEXT, duration INTEGER, crewJson TEXT, guestStarsJson TEXT)',
      log('   ✓ episode_item 表已创建'),
      'CREATE INDEX IF NOT EXISTS index_episode_item_cacheId_episodeNumber ON episode_item (cacheId, episodeNumber)',
      'CREATE INDEX IF NOT EXISTS index_episode_item_cacheId ON episode_item (cacheId)',
      'CREATE INDEX IF NOT EXISTS index_episode_item_isAvailable ON episode_item (isAvailable)',
      log('   ✓ episode_item 索引已创建'),
      'DROP TABLE IF EXISTS episode_cache_backup',
      'CREATE TABLE episode_cache_backup AS SELECT id, path, mediaId, seasonNumber, createdAt, updatedAt, scraperType, connectionId FROM episode_cache',
      'DROP TABLE IF EXISTS episode_cache',
      'CREATE TABLE IF NOT EXISTS episode_cache (id INTEGER PRIMARY KEY AUTOINCREMENT, path TEXT NOT NULL, mediaId INTEGER, seasonNumber INTEGER NOT NULL, createdAt INTEGER NOT NULL, updatedAt INTEGER, scraperType TEXT, connectionId TEXT)',
      'INSERT INTO episode_cache SELECT id, path, mediaId, seasonNumber, createdAt, updatedAt, scraperType, connectionId FROM episode_cache_backup',
      'DROP TABLE IF EXISTS episode_cache_backup',
      log('   ✓ episode_cache 表已更新（移除JSON字段）'),
      ...episodeCacheIndices,
      log('   ✓ episode_cache 索引已重新创建'),
      log('✅ 数据库迁移完成: v10 -> v11'),
      log('⚠️  注意：旧的JSON数据需要重新加载，因为已迁移到新表结构'),
    ],
  },
  {
    from: 11,
    failure,
    steps: [
      log('📦 开始数据库迁移: v11 -> v12'),
      log('⚠️  为 scraper_media_history 表添加新字段'),
      'ALTER TABLE scraper_media_history ADD COLUMN season INTEGER',
      log('   ✓ 已添加 season 字段'),
      'ALTER TABLE scraper_media_history ADD COLUMN mediaId INTEGER',
      log('   ✓ 已添加 mediaId 字段'),
      'ALTER TABLE scraper_media_history ADD COLUMN episodeUrl TEXT',
      log('   ✓ 已添加 episodeUrl 字段'),
      log('✅ 数据库迁移完成: v11 -> v12'),
    ],
  },
  {
    from: 12,
    failure,
    steps: [
      log('📦 开始数据库迁移: v12 -> v13'),
      log('⚠️  添加 pick_code_115 表'),
      'CREATE TABLE IF NOT EXISTS pick_code_115 (file_id TEXT PRIMARY KEY NOT NULL, parent_id TEXT, file_name TEXT, pick_code TEXT, update_time TEXT)',
      log('   ✓ pick_code_115 表已创建'),
      log('✅ 数据库迁移完成: v12 -> v13'),
    ],
  },
  {
    from: 13,
    failure,
    steps: [
      log('📦 开始数据库迁移: v13 -> v14'),
      log('⚠️  为 scraper_media_history 表添加 episodeThirdPartId 字段'),
      'ALTER TABLE scraper_media_history ADD COLUMN episodeThirdPartId TEXT',
      log('   ✓ 已添加 episodeThirdPartId 字段'),
      log('✅ 数据库迁移完成: v13 -> v14'),
    ],
  },
  {
    from: 14,
    failure,
    steps: [
      log('📦 开始数据库迁移: v14 -> v15'),
      log('⚠️  新增 scraper_music 表'),
      'CREATE TABLE IF NOT EXISTS scraper_music (path TEXT NOT NULL PRIMARY KEY, musicId INTEGER, title TEXT, artist TEXT, album TEXT, artistCover TEXT, albumCover TEXT, thirdId TEXT, thirdParentId TEXT, thirdPartId TEXT, remotePath TEXT, oldId INTEGER, originFileName TEXT, posterLocalPath TEXT, createdAt INTEGER, scraperType TEXT, tag TEXT, connectionId TEXT, version INTEGER)',
      log('   ✓ scraper_music 表已创建'),
      'CREATE INDEX IF NOT EXISTS index_scraper_music_scraperType ON scraper_music (scraperType)',
      'CREATE INDEX IF NOT EXISTS index_scraper_music_connectionId ON scraper_music (connectionId)',
      'CREATE INDEX IF NOT EXISTS index_scraper_music_createdAt ON scraper_music (createdAt)',
      'CREATE INDEX IF NOT EXISTS index_scraper_music_artist ON scraper_music (artist)',
      'CREATE INDEX IF NOT EXISTS index_scraper_music_album ON scraper_music (album)',
      log('   ✓ 索引已创建'),
      log('✅ 数据库迁移完成: v14 -> v15'),
    ],
  },
  {
    from: 15,
    steps: [
      'CREATE TABLE IF NOT EXISTS `scraper_music_favorites` (`id` INTEGER PRIMARY KEY AUTOINCREMENT, `mediaPath` TEXT NOT NULL, `createdAt` INTEGER NOT NULL, `tags` TEXT, `notes` TEXT, `priority` INTEGER, FOREIGN KEY (`mediaPath`) REFERENCES `scraper_music` (`path`) ON UPDATE NO ACTION ON DELETE CASCADE)',
      'CREATE UNIQUE INDEX IF NOT EXISTS `index_scraper_music_favorites_mediaPath` ON `scraper_music_favorites` (`mediaPath`)',
      'CREATE INDEX IF NOT EXISTS `index_scraper_music_favorites_createdAt` ON `scraper_music_favorites` (`createdAt`)',
      'CREATE TABLE IF NOT EXISTS `scraper_music_history` (`id` INTEGER PRIMARY KEY AUTOINCREMENT, `mediaPath` TEXT NOT NULL, `watchedAt` INTEGER NOT NULL, `musicId` INTEGER, `watchDuration` INTEGER, `totalDuration` INTEGER, `watchProgress` REAL, FOREIGN KEY (`mediaPath`) REFERENCES `scraper_music` (`path`) ON UPDATE NO ACTION ON DELETE CASCADE)',
      'CREATE UNIQUE INDEX IF NOT EXISTS `index_scraper_music_history_mediaPath` ON `scraper_music_history` (`mediaPath`)',
      'CREATE INDEX IF NOT EXISTS `index_scraper_music_history_watchedAt` ON `scraper_music_history` (`watchedAt`)',
    ],
  },
  {
    from: 16,
    steps: [`CREATE TABLE IF NOT EXISTS RefreshTokenGuangyaEntity (${driveTokenColumns})`],
  },
  { from: 17, steps: ['ALTER TABLE scraper_music ADD COLUMN duration INTEGER'] },
  {
    from: 18,
    steps: [
      'CREATE TABLE IF NOT EXISTS `download_task` (`id` INTEGER PRIMARY KEY AUTOINCREMENT, `mediaPath` TEXT NOT NULL, `mediaTitle` TEXT NOT NULL, `mediaType` TEXT, `scraperType` TEXT, `connectionId` TEXT, `thirdPartId` TEXT, `seasonNumber` INTEGER, `episodeNumber` INTEGER, `episodeName` TEXT, `fileName` TEXT NOT NULL, `localPath` TEXT NOT NULL, `status` INTEGER NOT NULL, `downloadedBytes` INTEGER NOT NULL, `totalBytes` INTEGER NOT NULL, `error` TEXT, `createdAt` INTEGER NOT NULL, `updatedAt` INTEGER NOT NULL)',
      'CREATE INDEX `index_download_task_mediaPath` ON `download_task` (`mediaPath`)',
      'CREATE INDEX `index_download_task_thirdPartId` ON `download_task` (`thirdPartId`)',
      'CREATE INDEX `index_download_task_status` ON `download_task` (`status`)',
    ],
  },
  { from: 19, steps: ['ALTER TABLE download_task ADD COLUMN remoteUrl TEXT'] },
];
