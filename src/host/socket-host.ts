/*
 * Puts the app's host together from three sockets: channels, requests and the database. The
 * sockets are made before the greeting is awaited, and the promise resolves only when the settings
 * have come with it.
 */
import { SocketDatabaseDoor } from './database-door';
import { channelFacilities } from './facilities';
import type { Host } from './host';
import { hostFiles } from './host-files';
import { browserPlace, type HostPlace, LiveSocket } from './live-socket';
import { pageEvents } from './page-events';
import { RequestDoor } from './request-door';
import { SocketChannels } from './socket-channels';
import { webViews } from './web-views';

export interface ConnectedHost extends Host {
  close(): void;
}

/** Connects to the host that served the page; waits for it as long as it takes. */
export async function connectHost(
  place: HostPlace = browserPlace(),
  events = pageEvents,
): Promise<ConnectedHost> {
  const channels = new SocketChannels(place);
  const http = new RequestDoor(place);
  // These `events` are the socket's, passed in by the database door; they hide the outer parameter
  // of that name.
  const database = new SocketDatabaseDoor((events) => new LiveSocket(place, '/database', events));
  return {
    methodChannel: (name) => channels.methodChannel(name),
    eventChannel: (name) => channels.eventChannel(name),
    ...channelFacilities(channels, events()),
    files: hostFiles(channels.methodChannel('host.files'), place),
    http,
    webView: webViews(channels),
    database,
    settings: await channels.greeted,
    // Each part has its own socket that would otherwise keep reconnecting, so all three must be
    // closed.
    close: () => {
      channels.close();
      http.close();
      database.close();
    },
  };
}
