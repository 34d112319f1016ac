import { integer, type NewRow, protectedText, type RowOf, Table, text } from '../table';

/** The same for every kind of media server. */
export const mediaServerColumns = {
  id: text,
  name: text.notNull,
  scheme: text.notNull,
  host: text.notNull,
  port: integer.notNull,
  username: text,
  password: protectedText,
  apiKey: protectedText,
  /** The server's id of the logged-in user. */
  userId: text,
  accessToken: protectedText,
  serverName: text,
  version: text,
  tokenExpiry: integer,
  createdAt: integer.notNull,
  updatedAt: integer,
};

export const embyConnectionTable = new Table('emby_connections', mediaServerColumns, {
  key: 'id',
});
export interface EmbyConnectionEntity extends RowOf<typeof embyConnectionTable> {
  /** "jellyfin" or "flybull" for a record made of such a connection; not in the file. */
  serviceType?: string | null;
}

export const EmbyConnectionEntity = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<EmbyConnectionEntity>): EmbyConnectionEntity =>
    embyConnectionTable.row(values),

  /** The form in which the server keeps a copy of the source. */
  toJson: (connection: EmbyConnectionEntity) => ({
    ...embyConnectionTable.row(connection),
    serviceType: connection.serviceType ?? null,
  }),
};
