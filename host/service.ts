import type { IncomingMessage, ServerResponse } from 'node:http';
import type { WebSocket } from 'ws';

/**
 * What a part of the stand-in host (files, database, player …) gets to hang itself into the server.
 * `Host`, `Origin` and the secret are checked before any of these is called.
 */
export interface HostServer {
  /** Answers the app's calls on a method channel. Throw `HostError` for an error with a code. */
  handle(channel: string, handler: (method: string, args: unknown) => unknown): void;
  /** Calls the app's handler on a channel; fails with "not_implemented" when it has none. */
  call(channel: string, method: string, args?: unknown): Promise<unknown>;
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
  /** The host's own folder: database, preferences, keys, log file. */
  readonly dataFolder: string;
  /** The folder that serves as the phone's shared storage. */
  readonly storageFolder: string;
}
