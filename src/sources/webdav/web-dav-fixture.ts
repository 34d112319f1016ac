/*
 * Builds the manager and the source over a map of rows in place of the database, and a host in
 * memory whose requests really go out. The host has to be set before a connection is used, as
 * requests pass through it.
 */
import { fetched } from '../../backend/backend-fixture';
import { WebDavConnection } from '../../database/connections/web-dav-connection';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { WebDavManager } from './web-dav-manager';
import { WebDavSource } from './web-dav-source';

type Given = Partial<WebDavConnection> & { id: string; url: string };

/** Connections in memory, where the database keeps them in the app. */
export function webDavSourceOf(...connections: Given[]) {
  // Manager and source share this map, and tests get it too: they read renewed tokens from it, or
  // change a row behind a running login.
  const rows = new Map<string, WebDavConnection>();
  for (const given of connections) {
    rows.set(given.id, WebDavConnection.create({ name: 'NAS', createdAt: 1, ...given }));
  }
  const keep = async (row: WebDavConnection) => void rows.set(row.id!, row);
  const getWebDavConnection = async (id: string) => rows.get(id) ?? null;
  const manager = new WebDavManager({
    getWebDavConnection,
    updateWebDavConnection: keep,
    insertWebDavConnection: async (row) => keep(row).then(() => 1),
  });
  return { rows, manager, source: new WebDavSource(manager, { getWebDavConnection }) };
}

/** Requests go out to real servers. */
export function connectToServers(): MemoryHost {
  const host = new MemoryHost({ http: fetched });
  host.handle('velmora_player', () => null);
  setHost(host);
  return host;
}
