import type { IncomingMessage, ServerResponse } from 'node:http';
import type { WebSocket } from 'ws';
import type { ChannelHandler } from './channels';
import type { Folders } from './folders';

/**
 * What a part of the stand-in host (files, database, player …) gets to hang itself into the server.
 * `Host`, `Origin` and the secret are checked before any of these is called.
 */
export interface HostServer {
  /**
   * Answers the app's calls on a method channel. Throw `HostError` for an error with a code. Several
   * parts may share a channel: after "not_implemented" the next one is asked.
   */
  handle(channel: string, handler: ChannelHandler): void;
  /**
   * Calls the app's handler on a channel; fails with "not_implemented" when it has none. `page` is
   * the one that is meant (`Caller`), where several tabs are open; otherwise the latest answers.
   */
  call(channel: string, method: string, args?: unknown, page?: string): Promise<unknown>;
  /** Sends an event to the app's listeners of an event channel. */
  emit(channel: string, event: unknown): void;
  /** Runs each time a page begins to listen to an event channel, e.g. to tell it the state of now. */
  onListen(channel: string, onListen: () => void): void;
  /** A WebSocket of its own under this path, e.g. "/database". */
  socket(path: string, onConnect: (socket: WebSocket) => void): void;
  /** A plain HTTP path prefix, e.g. "/files/". */
  http(
    prefix: string,
    handler: (request: IncomingMessage, response: ServerResponse) => unknown,
  ): void;
  /** Runs when the host stops. */
  onClose(close: () => unknown): void;
  /** Leads paths of the app to real ones, e.g. `await folders.real('/storage/emulated/0/a.mp4')`. */
  readonly folders: Folders;
  /**
   * The host's own script in the app's page (`host/browser/`), which draws what a phone's host draws
   * over the app: web views, players, dialogs. Its channels are not those of the app.
   */
  readonly layer: Pick<HostServer, 'handle' | 'call' | 'emit'>;
  /** The settings that the app gets too. */
  readonly settings: Readonly<Record<string, string>>;
  /** The app's address, e.g. "http://127.0.0.1:4180/". */
  readonly address: string;
  /** The host's own folder: database, preferences, keys, log file. */
  readonly dataFolder: string;
  /** The folder that serves as the phone's shared storage. */
  readonly storageFolder: string;
}
