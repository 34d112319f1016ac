/*
 * Runs named channels over one socket and keeps them alive across reconnects. Method calls go
 * through the call link in both directions, while events are handed to the listeners kept here by
 * channel. The host is told to listen when a channel gets its first listener and to stop when it
 * loses its last, and it hears the whole list again each time the socket opens.
 */
import { CallLink, notImplemented } from './call-link';
import type { EventChannel, HostError, MethodChannel, Unsubscribe } from './host';
import { type HostPlace, LiveSocket } from './live-socket';
import { encode, fromWireError, type Message } from './wire';

type Handler = (method: string, args: unknown) => unknown;

interface Listener {
  onEvent(event: unknown): void;
  onError?(error: HostError): void;
}

/** Method and event channels over one socket of the host. */
export class SocketChannels {
  readonly #socket: LiveSocket;
  readonly #link: CallLink;
  readonly #handlers = new Map<string, Handler>();
  /**
   * A channel has an entry only while somebody listens, so the keys are just what the host must be
   * told.
   */
  readonly #listeners = new Map<string, Set<Listener>>();
  /** The host's settings, when it has greeted for the first time. */
  readonly greeted: Promise<Record<string, string>>;
  /**
   * Set without fail, since a promise runs its executor at once.
   */
  #greet!: (settings: Record<string, string>) => void;

  constructor(place: HostPlace, path = '/channels') {
    this.greeted = new Promise((resolve) => {
      this.#greet = resolve;
    });
    this.#link = new CallLink(
      (text) => this.#socket.send(text),
      (channel, method, args) => this.#answer(channel, method, args),
    );
    this.#socket = new LiveSocket(place, path, {
      opened: () => {
        for (const channel of this.#listeners.keys()) this.#tell('listen', channel);
      },
      message: (data) => this.#receive(JSON.parse(String(data))),
      closed: () => this.#link.close(),
    });
  }

  methodChannel(name: string): MethodChannel {
    return {
      invoke: <T>(method: string, args?: unknown) =>
        this.#link.call(name, method, args) as Promise<T>,
      setHandler: (handler) => {
        if (handler) this.#handlers.set(name, handler);
        else this.#handlers.delete(name);
      },
    };
  }

  eventChannel(name: string): EventChannel {
    return { listen: (onEvent, onError) => this.#listen(name, { onEvent, onError }) };
  }

  close(): void {
    this.#socket.close();
    this.#link.close();
  }

  #listen(channel: string, listener: Listener): Unsubscribe {
    let listeners = this.#listeners.get(channel);
    if (!listeners) {
      listeners = new Set();
      this.#listeners.set(channel, listeners);
      // While the socket is closed, nothing is sent: `opened` will announce the channel, and a
      // waiting message would announce it twice.
      if (this.#socket.isOpen) this.#tell('listen', channel);
    }
    listeners.add(listener);
    return () => {
      // A second call finds the listener gone and does nothing, so it can't end the channel for
      // others.
      if (!listeners.delete(listener) || listeners.size) return;
      this.#listeners.delete(channel);
      if (this.#socket.isOpen) this.#tell('unlisten', channel);
    };
  }

  #tell(type: 'listen' | 'unlisten', channel: string): void {
    this.#socket.send(encode({ type, channel } satisfies Message));
  }

  #receive(message: Message): void {
    // The link sees each message first; only what it doesn't claim is looked at here.
    if (this.#link.receive(message)) return;
    // Later greetings change nothing, as a promise settles once.
    if (message.type === 'hello') this.#greet(message.settings);
    if (message.type !== 'event') return;
    for (const listener of [...(this.#listeners.get(message.channel) ?? [])]) {
      if (message.error) listener.onError?.(fromWireError(message.error));
      else listener.onEvent(message.event ?? null);
    }
  }

  #answer(channel: string, method: string, args: unknown): unknown {
    const handler = this.#handlers.get(channel);
    if (!handler) throw notImplemented(method);
    return handler(method, args);
  }
}
