import { type RowOf, Table } from '../table';
import { mediaServerColumns } from './emby-connection-entity';

export const jellyfinConnectionTable = new Table('jellyfin_connections', mediaServerColumns, {
  key: 'id',
});
export interface JellyfinConnectionEntity extends RowOf<typeof jellyfinConnectionTable> {}
