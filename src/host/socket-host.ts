import { channelFacilities } from './facilities';
import { type DatabaseDoor, type Host, HostError } from './host';
import { hostFiles } from './host-files';
import { browserPlace, type HostPlace } from './live-socket';
import { RequestDoor } from './request-door';
import { SocketChannels } from './socket-channels';
import { webViews } from './web-views';

export interface ConnectedHost extends Host {
  close(): void;
}

/** Connects to the host that served the page; waits for it as long as it takes. */
export async function connectHost(place: HostPlace = browserPlace()): Promise<ConnectedHost> {
  const channels = new SocketChannels(place);
  const http = new RequestDoor(place);
  return {
    methodChannel: (name) => channels.methodChannel(name),
    eventChannel: (name) => channels.eventChannel(name),
    ...channelFacilities(channels),
    files: hostFiles(channels.methodChannel('host.files'), place),
    http,
    webView: webViews(channels),
    database: closedDatabase(),
    settings: await channels.greeted,
    close: () => {
      channels.close();
      http.close();
    },
  };
}

function closedDatabase(): DatabaseDoor {
  const refuse = () => Promise.reject(new HostError('not_implemented'));
  return { open: refuse, query: refuse, run: refuse, batch: refuse };
}
