import { type RowOf, Table } from '../table';
import { mediaServerColumns } from './emby-connection-entity';

export const flybullConnectionTable = new Table('flybull_connections', mediaServerColumns, {
  key: 'id',
});
export interface FlybullConnectionEntity extends RowOf<typeof flybullConnectionTable> {}
