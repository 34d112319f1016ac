import { integer, type NewRow, protectedText, type RowOf, Table, text } from '../file/table';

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

/** For the kinds of media server that have the same columns in a table of their own. */
export function mediaServerEntity(table: Table<typeof mediaServerColumns>, serviceType: string) {
  type Entity = RowOf<typeof table>;
  return {
    /** A row of these values; what is not given is null. */
    create: (values: NewRow<Entity>): Entity => table.row(values),

    /** The form in which the server keeps a copy of the source. */
    toJson: (connection: Entity) => table.row(connection),

    /** The same connection in the shape that serves every kind of media server. */
    toEmbyConnectionEntity: (connection: Entity): EmbyConnectionEntity => ({
      ...connection,
      serviceType,
    }),
  };
}
