import { type NewRow, type RowOf, Table } from '../table';
import { type EmbyConnectionEntity, mediaServerColumns } from './emby-connection-entity';

export const flybullConnectionTable = new Table('flybull_connections', mediaServerColumns, {
  key: 'id',
});
export interface FlybullConnectionEntity extends RowOf<typeof flybullConnectionTable> {}

export const FlybullConnectionEntity = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<FlybullConnectionEntity>): FlybullConnectionEntity =>
    flybullConnectionTable.row(values),

  /** The form in which the server keeps a copy of the source. */
  toJson: (connection: FlybullConnectionEntity) => flybullConnectionTable.row(connection),

  /** The same connection in the shape that serves every kind of media server. */
  toEmbyConnectionEntity: (connection: FlybullConnectionEntity): EmbyConnectionEntity => ({
    ...connection,
    serviceType: 'flybull',
  }),
};
