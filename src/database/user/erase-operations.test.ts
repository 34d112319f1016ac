/*
 * Runs the two ways of erasing, at log-out and for the next owner, on a memory database that
 * `openFilled` has filled, and then looks at what is left in tables, preferences and files.
 * Log-out goes step by step and spares some things; the erasing for the next owner spares only the
 * account's login and settings such as a sort order. The host is set anew before each test, since
 * user ids and downloaded files live there and not in the database.
 */
import { beforeEach, expect, it } from 'vitest';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { EmbyConnectionEntity } from '../connections/emby-connection-entity';
import { NfsConnectionEntity } from '../connections/nfs-connection-entity';
import { DownloadTaskEntity } from '../downloads/download-task-entity';
import { PickCode115Entity } from '../downloads/pick-code-115-entity';
import { ScraperMusicFavoriteEntity } from '../favourites/scraper-music-favorite-entity';
import { tables } from '../file/schema';
import { ScraperMediaHistoryEntity } from '../history/scraper-media-history-entity';
import { ScraperMediaEntity } from '../library/scraper-media-entity';
import { ScraperMusicEntity } from '../music/scraper-music-entity';
import { openMemoryDatabase } from '../testing/open-memory-database';

/**
 * One shape serves for Emby, Jellyfin and Flybull, whose save methods all accept it.
 */
const server = (id: string) =>
  EmbyConnectionEntity.create({
    id,
    name: id,
    scheme: 'http',
    host: 'h',
    port: 1,
    createdAt: 1,
  });

/**
 * The host's file and the download task's `localPath` must be the same path, or the erasing would
 * find no file to remove.
 */
const DOWNLOADED = '/documents/downloads/a.mkv';

let host: MemoryHost;
beforeEach(() => {
  const preferences = { '115_appUserId': 'u', '115_sort_order': 'asc' };
  host = new MemoryHost({ preferences, files: { [DOWNLOADED]: 'film' } });
  setHost(host);
});

/**
 * Fills tables that log-out empties as well as tables that it keeps. The tests list the tables
 * that still have rows, so one that gets no row here looks just like an erased one.
 */
async function openFilled() {
  const opened = await openMemoryDatabase();
  const { repository } = opened;
  await repository.saveScraperMediaEntityList([ScraperMediaEntity.create({ path: 'a' })]);
  await repository.saveScraperMediaHistory(
    ScraperMediaHistoryEntity.create({ mediaPath: 'a', watchedAt: 1 }),
  );
  await repository.saveNfsConnection(
    NfsConnectionEntity.create({ id: 'n', name: 'n', ip: 'i', sharePath: '/', createdAt: 1 }),
  );
  await repository.saveEmbyConnection(server('e'));
  await repository.saveJellyfinConnection(server('j'));
  await repository.saveFlybullConnection(server('f'));
  await repository.saveToken('a', 'b', 1);
  await repository.saveBaiduToken('a', 'b', 1);
  await repository.insertScraperMusicList([ScraperMusicEntity.create({ path: 'song' })]);
  await repository.insertMusicFavorite(
    ScraperMusicFavoriteEntity.create({ mediaPath: 'song', createdAt: 1 }),
  );
  await repository.savePickCode115(PickCode115Entity.create({ file_id: '1', pick_code: 'p' }));
  await repository.saveDownloadTask(
    DownloadTaskEntity.create({
      mediaPath: 'a',
      mediaTitle: 'a',
      fileName: 'a',
      localPath: DOWNLOADED,
      status: 0,
      downloadedBytes: 0,
      totalBytes: 0,
      createdAt: 1,
      updatedAt: 1,
    }),
  );
  return opened;
}

it('takes everything of the account away at log-out and keeps what belongs to the phone', async () => {
  const { repository, database, lines } = await openFilled();
  await repository.deleteAllDatabaseData();
  // The names come from the database itself and not from the imported `tables`, which this
  // constant hides. SQLite's own tables are left out.
  const tables = await database.connection.query<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'",
  );
  const filled: string[] = [];
  for (const { name } of tables) {
    const rows = await database.connection.query(`SELECT 1 FROM ${name}`);
    if (rows.length > 0) filled.push(name);
  }
  // Log-out goes through Samba, NFS, Emby and WebDAV connections only, so the Jellyfin and Flybull
  // rows are still there while 'n' and 'e' are gone.
  expect(filled.sort()).toEqual([
    'download_task',
    'flybull_connections',
    'jellyfin_connections',
    'pick_code_115',
    'scraper_music',
    'scraper_music_favorites',
  ]);
  expect(host.preferenceValues.get('115_appUserId')).toBeUndefined();
  expect(host.preferenceValues.get('115_sort_order')).toBe('asc');
  expect(lines).toEqual(['Successfully deleted all database data']);
});

it('keeps at log-out the logins of sources that the server does not have yet', async () => {
  const { repository } = await openFilled();
  host.preferenceValues.set('baidu_appUserId', 'b');
  // What still waits in the outbox under 'account' counts as untold. NFS is spared by type and id,
  // Baidu's login by its type alone; Emby 'e' was not shared and goes.
  repository.shareAccount({ type: 'nfs', appUserId: 'n', configInfo: '{}' });
  repository.shareAccount({ type: 'baidu', appUserId: 'b', configInfo: '{}' });
  await repository.deleteAllDatabaseData();
  expect(await repository.getAllNfsConnections()).toHaveLength(1);
  expect(await repository.getAllEmbyConnections()).toEqual([]);
  expect(await repository.getBaiduToken()).not.toBeNull();
  // The untold types also go to the clearing of the user ids, so Baidu's id stays with its login
  // while 115's is dropped.
  expect(host.preferenceValues.get('baidu_appUserId')).toBe('b');
  expect(host.preferenceValues.get('115_appUserId')).toBeUndefined();
});

it('leaves nothing to the next owner but his own login', async () => {
  const { repository, database } = await openFilled();
  host.preferenceValues.set('0123456789abcdef0123456789abcdef', 7);
  host.preferenceValues.set('sync_last_time_115', 1);
  await repository.eraseForNextOwner();
  const filled: string[] = [];
  // Here `tables` is the schema's list, the one that `eraseForNextOwner` goes through, leaving out
  // just the token table.
  for (const { name } of tables) {
    const rows = await database.connection.query(`SELECT 1 FROM ${name}`);
    if (rows.length > 0) filled.push(name);
  }
  expect(filled).toEqual(['TokenEntity']);
  expect([...host.preferenceValues.keys()]).toEqual(['115_sort_order']);
  // The paths are known only from the download rows, so the files have to be removed before the
  // tables are emptied.
  expect([...host.fileContents.keys()]).toEqual([]);
});

it('says that log-out failed, and leaves the login and the user ids for another try', async () => {
  const { repository, database, lines } = await openFilled();
  // Makes the erasing fail halfway: the library is emptied before the NFS connections are read,
  // the account's login only after them. The user ids are cleared only once all steps are through.
  await database.connection.run('DROP TABLE nfs_connections');
  await expect(repository.deleteAllDatabaseData()).rejects.toThrow();
  expect(lines[0]).toMatch(/^Error deleting all database data: .*nfs_connections/);
  expect(await repository.getToken()).not.toBeNull();
  expect(host.preferenceValues.get('115_appUserId')).toBe('u');
  // No transaction spans the steps, so what was deleted before the failure stays deleted.
  expect(await repository.getAllScraperMedia()).toEqual([]);
});
