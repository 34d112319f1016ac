import { type NewRow, type RowOf, Table } from '../table';
import { type EmbyConnectionEntity, mediaServerColumns } from './emby-connection-entity';

export const jellyfinConnectionTable = new Table('jellyfin_connections', mediaServerColumns, {
  key: 'id',
});
export interface JellyfinConnectionEntity extends RowOf<typeof jellyfinConnectionTable> {}

export const JellyfinConnectionEntity = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<JellyfinConnectionEntity>): JellyfinConnectionEntity =>
    jellyfinConnectionTable.row(values),

  /** The form in which the server keeps a copy of the source. */
  toJson: (connection: JellyfinConnectionEntity) => jellyfinConnectionTable.row(connection),

  /** The same connection in the shape that serves every kind of media server. */
  toEmbyConnectionEntity: (connection: JellyfinConnectionEntity): EmbyConnectionEntity => ({
    ...connection,
    serviceType: 'jellyfin',
  }),
};
