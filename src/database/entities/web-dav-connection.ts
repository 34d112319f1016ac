import { integer, protectedText, type RowOf, Table, text } from '../table';

export const webDavConnectionTable = new Table(
  'webdav_connections',
  {
    id: text,
    name: text.notNull,
    url: text.notNull,
    username: text,
    password: protectedText,
    /** The login token that the client keeps; empty until its first login. */
    token: protectedText,
    createdAt: integer.notNull,
    path: text,
  },
  { key: 'id' },
);
export interface WebDavConnection extends RowOf<typeof webDavConnectionTable> {}
