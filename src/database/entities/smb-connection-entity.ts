/*
 * Describes the `smb_connections` table and its row type; domain and username may be null, while
 * name, address and share may not.
 */
import { integer, protectedText, type RowOf, Table, text } from '../table';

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
