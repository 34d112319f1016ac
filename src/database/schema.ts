import { downloadTaskTable } from './entities/download-task-entity';
import { embyConnectionTable } from './entities/emby-connection-entity';
import { episodeCacheTable } from './entities/episode-cache-entity';
import { episodeItemTable } from './entities/episode-item-entity';
import { flybullConnectionTable } from './entities/flybull-connection-entity';
import { folderSyncTrackerTable } from './entities/folder-sync-tracker-entity';
import { jellyfinConnectionTable } from './entities/jellyfin-connection-entity';
import { nfsConnectionTable } from './entities/nfs-connection-entity';
import { pickCode115Table } from './entities/pick-code-115-entity';
import { scraperMediaTable } from './entities/scraper-media-entity';
import { scraperMediaFavoriteTable } from './entities/scraper-media-favorite-entity';
import { scraperMediaHistoryTable } from './entities/scraper-media-history-entity';
import { scraperMusicTable } from './entities/scraper-music-entity';
import { scraperMusicFavoriteTable } from './entities/scraper-music-favorite-entity';
import { scraperMusicHistoryTable } from './entities/scraper-music-history-entity';
import { scraperTaskTable } from './entities/scraper-task-entity';
import { smbConnectionTable } from './entities/smb-connection-entity';
import {
  refreshToken115Table,
  refreshToken123Table,
  refreshTokenAliyunTable,
  refreshTokenBaiduTable,
  refreshTokenGuangyaTable,
  tokenTable,
} from './entities/token-entities';
import { webDavConnectionTable } from './entities/web-dav-connection';
import { zelMediaDetailInfoTable } from './entities/zel-media-detail-info-entity';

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
