import { integer, type NewRow, protectedText, type RowOf, Table, text } from '../file/table';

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

export const WebDavConnection = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<WebDavConnection>): WebDavConnection => webDavConnectionTable.row(values),

  /** The form in which the server keeps a copy of the source. */
  toJson(connection: WebDavConnection) {
    const { id, name, url, username, password, token, createdAt, path } = connection;
    return { id, name, url, username, password, token, created_at: createdAt, path };
  },
};
