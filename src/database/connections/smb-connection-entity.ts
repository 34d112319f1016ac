import { integer, type NewRow, protectedText, type RowOf, Table, text } from '../file/table';

export const smbConnectionTable = new Table(
  'smb_connections',
  {
    id: text,
    name: text.notNull,
    ip: text.notNull,
    domain: text,
    username: text,
    password: protectedText,
    sharePath: text.notNull,
    createdAt: integer.notNull,
    updatedAt: integer,
  },
  { key: 'id' },
);
export interface SmbConnectionEntity extends RowOf<typeof smbConnectionTable> {}

export const SmbConnectionEntity = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<SmbConnectionEntity>): SmbConnectionEntity =>
    smbConnectionTable.row(values),

  /** The form in which the server keeps a copy of the source. */
  toJson: (connection: SmbConnectionEntity) => smbConnectionTable.row(connection),
};
