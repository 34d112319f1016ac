import type { Connection } from '../file/connection';
import { withSetUp } from '../file/with-set-up';

/**
 * The file has no index on the ids of library files and titles, so a question by such an id would
 * read the whole library. This table in memory answers it at once; triggers keep it true. It is
 * filled when first asked for.
 */
const statements = [
  'CREATE TEMP TABLE IF NOT EXISTS media_lookup (media INTEGER PRIMARY KEY, thirdPartId TEXT, mediaId INTEGER)',
  'INSERT INTO media_lookup SELECT rowid, thirdPartId, mediaId FROM scraper_media WHERE NOT EXISTS (SELECT 1 FROM media_lookup)',
  'CREATE INDEX IF NOT EXISTS temp.media_lookup_file ON media_lookup (thirdPartId)',
  'CREATE INDEX IF NOT EXISTS temp.media_lookup_title ON media_lookup (mediaId)',
  'CREATE TEMP TRIGGER IF NOT EXISTS media_lookup_insert AFTER INSERT ON main.scraper_media BEGIN INSERT INTO media_lookup VALUES (new.rowid, new.thirdPartId, new.mediaId); END',
  'CREATE TEMP TRIGGER IF NOT EXISTS media_lookup_update AFTER UPDATE OF thirdPartId, mediaId ON main.scraper_media BEGIN UPDATE media_lookup SET thirdPartId = new.thirdPartId, mediaId = new.mediaId WHERE media = new.rowid; END',
  'CREATE TEMP TRIGGER IF NOT EXISTS media_lookup_delete AFTER DELETE ON main.scraper_media BEGIN DELETE FROM media_lookup WHERE media = old.rowid; END',
];

/** Asks a question that uses `media_lookup`. */
export const mediaLookup = (connection: Connection) => withSetUp(connection, statements);
