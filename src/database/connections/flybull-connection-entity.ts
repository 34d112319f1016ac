/*
 * Stores Flybull servers in their own table with the shared media server columns; its converted
 * records are marked "flybull".
 */
import { type RowOf, Table } from '../file/table';
import { mediaServerColumns, mediaServerEntity } from './emby-connection-entity';

export const flybullConnectionTable = new Table('flybull_connections', mediaServerColumns, {
  key: 'id',
});
export interface FlybullConnectionEntity extends RowOf<typeof flybullConnectionTable> {}
export const FlybullConnectionEntity = mediaServerEntity(flybullConnectionTable, 'flybull');
