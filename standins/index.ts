import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { standinSettings } from '../host/settings';
import { makeBackend } from './backend/backend';
import { makeAliyun } from './drives/aliyun';
import { makeBaidu } from './drives/baidu';
import { makeGuangya } from './drives/guangya';
import { makePan115 } from './drives/pan115';
import { makePan123 } from './drives/pan123';
import { makeFileListServer } from './file-list/file-list-server';
import type { StandinServer } from './frame/server';
import { Store } from './frame/store';
import { makeMediaServer } from './media-servers/media-server';
import type { ServerKind } from './media-servers/server-kinds';

interface StandinOptions {
  /** Where accounts, scan results and the like outlive a restart. */
  dataFolder: string;
  /**
   * The servers take this port and the ones after it, so that their addresses, which the app's
   * database remembers, stay the same. Without it, or where a port is taken, any free one serves.
   */
  firstPort?: number;
  /** Where lines for the user go, such as SMS codes; the terminal when absent. */
  say?: (line: string) => void;
  /**
   * Milliseconds until a login that waits for a drive's app is confirmed by itself; without it, it
   * waits until somebody says so.
   */
  confirmsAfter?: number;
}

export interface Standins {
  /** What the app must know to talk to the stand-ins; see `host/settings.ts`. */
  settings: Record<string, string>;
  /** With a first port: how many they take. */
  ports: number;
  close(): Promise<void>;
}

/** Servers to try have the films of `standins/media`: one on WebDAV, and three media servers. */
const mediaFolder = fileURLToPath(new URL('media', import.meta.url));
const [username, password] = ['films', 'popcorn'];

/** Starts the stand-ins of all outside servers. `docs/standins.md` says what they can do. */
export async function startStandins(options: StandinOptions): Promise<Standins> {
  const { dataFolder, firstPort, say = (line) => console.log(line), confirmsAfter } = options;
  const store = new Store(join(dataFolder, 'standins.db'));
  const { account, media, site } = makeBackend(standinSettings, store, dataFolder, say);

  const share = makeFileListServer({ username, password, folder: mediaFolder });

  const toTry = new Map([[share, 'WebDAV']]);
  const mediaServer = (kind: ServerKind, name: string): [StandinServer] => {
    const server = makeMediaServer({ kind, store, username, password });
    toTry.set(server, name);
    return [server];
  };

  // The order fixes the ports: add new servers at the end. Each names the settings that lead to it.
  const servers: [StandinServer, ...(keyof typeof standinSettings)[]][] = [
    [account, 'accountApiAddress'],
    [media, 'mediaApiAddress', 'imageServiceAddress'],
    [site, 'policyAddress', 'logServerAddress'],
    [makePan115(store), 'pan115ApiAddress', 'pan115PassportAddress'],
    [makePan123(store), 'pan123ApiAddress', 'pan123AuthorizeAddress'],
    [
      makeGuangya(standinSettings, store, confirmsAfter),
      'guangyaApiAddress',
      'guangyaAccountAddress',
      'guangyaWebAddress',
    ],
    [share],
    [makeAliyun(standinSettings, store), 'aliyunApiAddress'],
    [makeBaidu(standinSettings, store), 'baiduApiAddress', 'baiduLoginAddress'],
    mediaServer('emby', 'Emby'),
    mediaServer('jellyfin', 'Jellyfin'),
    mediaServer('flybull', 'Feiniu'),
  ];
  const settings = { ...standinSettings };
  for (const [index, [server, ...names]] of servers.entries()) {
    const address = await listen(server, firstPort && firstPort + index);
    for (const name of names) settings[name] = address;
    const kind = toTry.get(server);
    if (kind) say(`${kind} to try: ${address}, user ${username}, password ${password}`);
  }

  return {
    settings,
    ports: servers.length,
    async close() {
      await Promise.all(servers.map(([server]) => server.close()));
      store.close();
    },
  };
}

async function listen(server: StandinServer, port = 0): Promise<string> {
  try {
    return await server.listen(port);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
    return server.listen();
  }
}
