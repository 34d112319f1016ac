import { makeObservable, observableRef } from 'mobx';
import { errorText } from '../../base/mask-secrets';
import { NetworkUtils } from '../../base/network-utils';
import type { Scope } from '../../base/scope';
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import type { JellyfinConnectionEntity } from '../../database/connections/jellyfin-connection-entity';
import { host } from '../../host/current';
import { isVideoLibrary, type ServerLibrary } from '../../media-servers/server-libraries';
import type { ServiceType } from '../../routes/routes';

/** A connected server with what it holds. */
export interface ServerRow {
  connection: EmbyConnectionEntity;
  serviceType: ServiceType;
  libraries: readonly ServerLibrary[];
}

/** What the home tab asks of the media servers. */
export interface MediaServers {
  getViews(connection: EmbyConnectionEntity): Promise<readonly ServerLibrary[]>;
  /** Where a library's picture is, and the headers that its server wants to see. */
  libraryImage(
    connection: EmbyConnectionEntity,
    library: ServerLibrary,
  ): { url: string; headers: Record<string, string> };
}

interface Connections {
  getAllEmbyConnections(): Promise<EmbyConnectionEntity[]>;
  getAllJellyfinConnections(): Promise<JellyfinConnectionEntity[]>;
}

/**
 * The user's media servers with their libraries. Each shows when it answers; a dead one does not. It
 * is asked again when the user comes back to the app, or the phone to a network.
 */
export class ServerRows {
  rows: readonly ServerRow[] = [];

  constructor(
    private readonly connections: Connections,
    private readonly servers: MediaServers,
    private readonly scope: Scope,
  ) {
    makeObservable(this, { rows: observableRef });
    const askAgain = () =>
      void Promise.all(this.rows.filter(isEmpty).map((row) => this.#fill(row)));
    scope.add(host().app.onVisibility((isVisible) => isVisible && askAgain()));
    scope.add(NetworkUtils.onOfflineChanged((isOffline) => isOffline || askAgain()));
  }

  async load(): Promise<void> {
    const [emby, jellyfin] = await Promise.all([
      this.connections.getAllEmbyConnections(),
      this.connections.getAllJellyfinConnections(),
    ]);
    if (this.scope.closed) return;
    const row = (connection: EmbyConnectionEntity, serviceType: ServiceType): ServerRow => {
      // Servers of two kinds can have the same id.
      const ofKind = this.rows.filter((one) => one.serviceType === serviceType);
      const shown = ofKind.find((one) => one.connection.id === connection.id);
      const libraries = shown?.libraries ?? [];
      return { connection: { ...connection, serviceType }, serviceType, libraries };
    };
    const rows = [
      ...emby.map((connection) => row(connection, 'emby')),
      ...jellyfin.map((connection) => row(connection, 'jellyfin')),
    ];
    this.rows = rows;
    await Promise.all(rows.map((each) => this.#fill(each)));
  }

  async #fill(row: ServerRow): Promise<void> {
    try {
      const libraries = (await this.servers.getViews(row.connection)).filter(isVideoLibrary);
      // A later load has rows of its own.
      this.rows = this.rows.map((each) => (each === row ? { ...row, libraries } : each));
    } catch (error) {
      console.warn(`No libraries from media server ${row.connection.name}: ${errorText(error)}`);
    }
  }
}

const isEmpty = ({ libraries }: ServerRow) => libraries.length === 0;
