import { integer, type NewRow, type RowOf, Table, text } from '../file/table';

export const nfsConnectionTable = new Table(
  'nfs_connections',
  {
    id: text,
    name: text.notNull,
    ip: text.notNull,
    sharePath: text.notNull,
    createdAt: integer.notNull,
    updatedAt: integer,
  },
  { key: 'id' },
);
export interface NfsConnectionEntity extends RowOf<typeof nfsConnectionTable> {}

export const NfsConnectionEntity = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<NfsConnectionEntity>): NfsConnectionEntity =>
    nfsConnectionTable.row(values),

  /** The form in which the server keeps a copy of the source. */
  toJson: (connection: NfsConnectionEntity) => nfsConnectionTable.row(connection),
};
