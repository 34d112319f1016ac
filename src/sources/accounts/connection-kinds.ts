/*
 * Builds the source kinds whose connections are rows in a table, from short descriptions of that
 * table. share() and server() each add what is particular to their family, and connections() turns
 * both into a SourceKind that lists rows, backs them up and restores them. One codec per kind
 * serves both directions: it writes a row into the copy for the backend and reads such a copy
 * back. Restoring also asks the repository what changed on the phone since the list was made, so
 * that an old list does not undo newer changes.
 */
import type { Route } from '../../app/route';
import { toJsonText } from '../../base/json';
import { type Codec, integer, record, text } from '../../base/json-readers';
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import type { DatabaseRepository } from '../../database/database-repository';
import {
  type BrowseShareArgs,
  type ContentType,
  EmbyShowRoute,
  type ServiceType,
} from '../../routes/routes';
import type {
  Availability,
  MediaSourceAvailabilityService,
} from './media-source-availability-service';
import type { KeptAccount, Restored, SourceKind } from './source-kind';

/** Shares and media servers: any number of connections, each a row of the kind's own table. */
// biome-ignore lint/suspicious/noExplicitAny: whatever the codec reads
type ConfigOf<R> = Codec<any, R>;

interface Connections<R, Config extends ConfigOf<R>> {
  readonly type: string;
  readonly label: string;
  readonly icon: string;
  readonly heading?: string;
  readonly noDownloads?: string;
  /** Newest first. */
  readonly all: (repository: DatabaseRepository) => Promise<R[]>;
  /** Also over a row with the same id. */
  readonly save: (repository: DatabaseRepository, row: R) => Promise<unknown>;
  /** What the backend keeps of a row. */
  readonly config: Config;
  /** The row of such a copy; null when something is missing without which it is of no use. */
  readonly restored: (config: ReturnType<Config>, account: KeptAccount) => R | null;
}

/**
 * The least that the shared code needs of a row: the id to find it again, the name to show, and
 * the creation time to keep when a copy overwrites it.
 */
interface Row {
  readonly id: string | null;
  readonly name: string;
  readonly createdAt: number;
}

interface Share<R extends Row, Config extends ConfigOf<R>> extends Connections<R, Config> {
  readonly detail: (row: R) => string | null;
  readonly check?: (service: MediaSourceAvailabilityService, row: R) => Promise<Availability>;
  readonly form: (args: Partial<FormArgs>) => Route;
  readonly show: (args: BrowseShareArgs) => Route;
  readonly delete: (
    repository: DatabaseRepository,
    id: string,
    deleteFromServer: boolean,
  ) => Promise<unknown>;
}
interface FormArgs {
  isEdit: boolean;
  connectionId: string;
  contentType: ContentType;
}

export function share<R extends Row, Config extends ConfigOf<R>>(
  share: Share<R, Config>,
): SourceKind {
  return connections(share, {
    family: 'share',
    detail: share.detail,
    check: share.check,
    add: (contentType) => share.form({ contentType }),
    edit: (connectionId) => share.form({ isEdit: true, connectionId }),
    // `how` is spread last, so an isScraper of false in it wins over the true given here.
    browse: (connectionId, how) => share.show({ isScraper: true, connectionId, ...how }),
    async remove(id, { repository }, isByUser) {
      // The connection goes first: if its deletion fails, the error ends the removal here and the
      // films stay along with it.
      await share.delete(repository, id, isByUser);
      await repository.deleteScraperMediaByConnectionId(id);
    },
  });
}

interface Server
  extends Omit<Connections<EmbyConnectionEntity, typeof serverConfig>, 'config' | 'restored'> {
  readonly type: ServiceType;
  readonly form: (args?: Partial<Pick<FormArgs, 'isEdit' | 'connectionId'>>) => Route;
  readonly delete: Share<EmbyConnectionEntity, typeof serverConfig>['delete'];
  readonly event: new () => object;
}

export function server(server: Server): SourceKind {
  // All servers share one codec and one way back from a copy; only their tables, routes and events
  // differ.
  const table = { ...server, config: serverConfig, restored: restoredServer };
  return connections(table, {
    family: 'server',
    detail: ({ username }) => username,
    // The port is part of the connection, so there are no others to try.
    check: (service, { host, port }) => service.checkTcpHost(host, [port]),
    add: () => server.form(),
    edit: (connectionId) => server.form({ isEdit: true, connectionId }),
    browse: (connectionId) => EmbyShowRoute({ connectionId, serviceType: server.type }),
    event: server.event,
    async remove(id, { repository, events }, isByUser) {
      await server.delete(repository, id, isByUser);
      // Fired after the deletion, so that a page reading the connections anew no longer finds this
      // one.
      events.fire(new server.event());
    },
  });
}

type ServerConfig = ReturnType<typeof serverConfig>;
/**
 * Fields of a copy may come out null, so restoredServer() decides which of them a server cannot do
 * without.
 */
const serverConfig = record({
  id: text,
  name: text,
  scheme: text,
  host: text,
  port: integer,
  username: text,
  password: text,
  apiKey: text,
  userId: text,
  accessToken: text,
  serverName: text,
  version: text,
  tokenExpiry: integer,
});

function restoredServer({ id, name, scheme, host, port, ...rest }: ServerConfig) {
  // The port is compared with null because 0 is falsy too and would otherwise count as missing. A
  // missing scheme is no obstacle and becomes 'http'.
  if (!id || !name || !host || port === null) return null;
  const createdAt = Date.now();
  return { ...rest, id, name, scheme: scheme ?? 'http', host, port, createdAt, updatedAt: null };
}

/** What differs between the families. */
interface Family<R>
  extends Pick<SourceKind, 'family' | 'add' | 'edit' | 'browse' | 'remove' | 'event'> {
  detail(row: R): string | null;
  check?(service: MediaSourceAvailabilityService, row: R): Promise<Availability>;
}

function connections<R extends Row, Config extends ConfigOf<R>>(
  table: Connections<R, Config>,
  { detail, check, ...family }: Family<R>,
): SourceKind {
  const { type, label, icon, heading, noDownloads } = table;
  const kind: SourceKind = {
    ...{ type, label, icon, heading, noDownloads, ...family },
    async connected(repository) {
      const rows = await table.all(repository);
      return rows.map((row) => connected(row, row.id ?? ''));
    },
    restore: (repository, account) => restore(table, repository, account),
  };
  // Each source closes over the row as it was read, so its check and backup do not see later
  // edits; connected() has to be called again for those.
  const connected = (row: R, id: string) => ({
    kind,
    id,
    name: row.name,
    detail: detail(row) ?? '',
    check: check && ((service: MediaSourceAvailabilityService) => check(service, row)),
    removalQuestion: `确定要删除连接"${row.name}"吗？`,
    // A connection has no account id at the backend, so its own row id travels as appUserId.
    backup: async () => ({
      accountName: row.name,
      configInfo: toJsonText(table.config.write(row)),
      type,
      appUserId: id,
    }),
  });
  return kind;
}

/**
 * Brings a kept copy onto the phone. Null means that the copy lacks something essential or that
 * the connection was removed here after the list was made.
 */
async function restore<R extends Row, Config extends ConfigOf<R>>(
  table: Connections<R, Config>,
  repository: DatabaseRepository,
  account: KeptAccount,
): Promise<Restored | null> {
  const row = table.restored(table.config(account.config), account);
  if (!row) return null;
  const stored = (await table.all(repository)).find(({ id }) => id === row.id);
  const change = await repository.accountChange(table.type, row.id, account.listedAt);
  if (change === 'removed') return null;
  // The phone's own row was shared later than the list and is newer, so it is left untouched.
  if (change === 'shared' && stored) return { isNew: false, isUsable: true };
  // Rows are compared by what the codec writes. createdAt is not among it, so a copy that differs
  // only in its fresh creation time causes no save.
  const kept = (one: R) => toJsonText(table.config.write(one));
  const isChanged = !stored || kept(stored) !== kept(row);
  if (isChanged) {
    // A changed connection keeps its place in the list.
    await table.save(repository, { ...row, createdAt: stored?.createdAt ?? row.createdAt });
  }
  return { isNew: !stored, isChanged, isUsable: true };
}
