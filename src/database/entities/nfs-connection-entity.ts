/*
 * Describes the `nfs_connections` table and derives its row type from it, so that a change to a
 * column reaches both.
 */
import { integer, type RowOf, Table, text } from '../table';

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
