/*
 * Stores Jellyfin servers in their own table with the shared media server columns; its records
 * convert to Emby's shape marked "jellyfin".
 */
import { type RowOf, Table } from '../file/table';
import { mediaServerColumns, mediaServerEntity } from './emby-connection-entity';

export const jellyfinConnectionTable = new Table('jellyfin_connections', mediaServerColumns, {
  key: 'id',
});
export interface JellyfinConnectionEntity extends RowOf<typeof jellyfinConnectionTable> {}
export const JellyfinConnectionEntity = mediaServerEntity(jellyfinConnectionTable, 'jellyfin');
