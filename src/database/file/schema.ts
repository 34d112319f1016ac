import { embyConnectionTable } from '../connections/emby-connection-entity';
import { flybullConnectionTable } from '../connections/flybull-connection-entity';
import { jellyfinConnectionTable } from '../connections/jellyfin-connection-entity';
import { nfsConnectionTable } from '../connections/nfs-connection-entity';
import { smbConnectionTable } from '../connections/smb-connection-entity';
import { webDavConnectionTable } from '../connections/web-dav-connection';
import { downloadTaskTable } from '../downloads/download-task-entity';
import { pickCode115Table } from '../downloads/pick-code-115-entity';
import { episodeCacheTable } from '../episodes/episode-cache-entity';
import { episodeItemTable } from '../episodes/episode-item-entity';
import { scraperMediaFavoriteTable } from '../favourites/scraper-media-favorite-entity';
import { scraperMusicFavoriteTable } from '../favourites/scraper-music-favorite-entity';
import { scraperMediaHistoryTable } from '../history/scraper-media-history-entity';
import { scraperMusicHistoryTable } from '../history/scraper-music-history-entity';
import { scraperMediaTable } from '../library/scraper-media-entity';
import { zelMediaDetailInfoTable } from '../library/zel-media-detail-info-entity';
import {
  refreshToken115Table,
  refreshToken123Table,
  refreshTokenAliyunTable,
  refreshTokenBaiduTable,
  refreshTokenGuangyaTable,
  tokenTable,
} from '../logins/token-entities';
import { scraperMusicTable } from '../music/scraper-music-entity';
import { folderSyncTrackerTable } from '../scans/folder-sync-tracker-entity';
import { scraperTaskTable } from '../scans/scraper-task-entity';

export const SCHEMA_VERSION = 20;

/** In the order in which a new file gets them. */
export const tables = [
  tokenTable,
  refreshToken115Table,
  refreshTokenBaiduTable,
  refreshTokenAliyunTable,
  refreshToken123Table,
  refreshTokenGuangyaTable,
  scraperMediaTable,
  scraperMediaHistoryTable,
  scraperMediaFavoriteTable,
  scraperTaskTable,
  smbConnectionTable,
  nfsConnectionTable,
  embyConnectionTable,
  jellyfinConnectionTable,
  flybullConnectionTable,
  zelMediaDetailInfoTable,
  webDavConnectionTable,
  episodeCacheTable,
  episodeItemTable,
  folderSyncTrackerTable,
  pickCode115Table,
  downloadTaskTable,
  scraperMusicTable,
  scraperMusicFavoriteTable,
  scraperMusicHistoryTable,
] as const;

type Index = [table: string, columns: string[], unique?: 'unique'];

const indices: Index[] = [
  ['scraper_media_history', ['mediaPath']],
  ['scraper_media_history', ['watchedAt']],
  ['scraper_media_favorites', ['mediaPath'], 'unique'],
  ['scraper_media_favorites', ['createdAt']],
  ['scraper_task', ['taskId']],
  ['scraper_task', ['sourceType']],
  ['scraper_task', ['createdAt']],
  ['episode_cache', ['path', 'seasonNumber'], 'unique'],
  ['episode_cache', ['path']],
  ['episode_cache', ['mediaId']],
  ['episode_cache', ['createdAt']],
  ['episode_item', ['cacheId', 'episodeNumber', 'isAvailable'], 'unique'],
  ['episode_item', ['cacheId', 'episodeNumber']],
  ['episode_item', ['cacheId']],
  ['episode_item', ['isAvailable']],
  ['folder_sync_tracker', ['scraperType', 'connectionId', 'folderId'], 'unique'],
  ['folder_sync_tracker', ['scraperType', 'connectionId']],
  ['folder_sync_tracker', ['folderId']],
  ['folder_sync_tracker', ['lastSyncTime']],
  ['scraper_music_favorites', ['mediaPath'], 'unique'],
  ['scraper_music_favorites', ['createdAt']],
  ['scraper_music_history', ['mediaPath'], 'unique'],
  ['scraper_music_history', ['watchedAt']],
];

function indexStatement([table, columns, unique]: Index): string {
  const name = `index_${table}_${columns.join('_')}`;
  const list = columns.map((column) => `\`${column}\``).join(', ');
  return `CREATE ${unique ? 'UNIQUE ' : ''}INDEX \`${name}\` ON \`${table}\` (${list})`;
}

/** Everything that a new file is made of. */
export const schemaStatements: readonly string[] = [
  ...tables.map((table) => table.schema),
  ...indices.map(indexStatement),
];
