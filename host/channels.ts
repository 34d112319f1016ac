import type { WebSocket } from 'ws';
import { isJsonObject } from '../src/base/json';
import { CallLink, notImplemented } from '../src/host/call-link';
import { HostError } from '../src/host/host';
import { encode, type Message } from '../src/host/wire';

/** The page, one of several tabs perhaps, that a call came from. */
export interface Caller {
  /** Its name, for calls to the same page; the host's script in it has the same one. */
  readonly page: string;
  /** Aborted when the page has gone. */
  readonly gone: AbortSignal;
}

export type ChannelHandler = (method: string, args: unknown, caller: Caller) => unknown;

interface Page {
  name: string;
  socket: WebSocket;
  link: CallLink;
  listening: Set<string>;
}

/** The channels of all open pages. The page that connected last answers the host's calls. */
export class Channels {
  #handlers = new Map<string, ChannelHandler[]>();
  #listenHandlers = new Map<string, () => void>();
  #pages: Page[] = [];

  #awaited: (() => void)[] = [];

  /** `patience`: how long a call waits for a page to connect, in milliseconds. */
  constructor(
    private readonly settings: Record<string, string>,
    private readonly patience = 0,
  ) {}

  /** Several parts may answer on one channel: what one does not implement, the next is asked. */
  handle(channel: string, handler: ChannelHandler): void {
    this.#handlers.set(channel, [...(this.#handlers.get(channel) ?? []), handler]);
  }

  onListen(channel: string, onListen: () => void): void {
    this.#listenHandlers.set(channel, onListen);
  }

  /** Calls the page of that name, or the one that connected last. */
  async call(channel: string, method: string, args?: unknown, name?: string): Promise<unknown> {
    const find = () => this.#pages.findLast((page) => name === undefined || page.name === name);
    const end = performance.now() + this.patience;
    while (!find() && performance.now() < end) await this.#nextPage(end - performance.now());
    const page = find();
    if (!page) throw new HostError('disconnected', 'The app is not open');
    return page.link.call(channel, method, args);
  }

  emit(channel: string, event: unknown): void {
    const text = encode({ type: 'event', channel, event: event ?? null } satisfies Message);
    for (const page of this.#pages) {
      if (page.listening.has(channel)) page.socket.send(text);
    }
  }

  connect(socket: WebSocket, name = ''): void {
    const end = new AbortController();
    const caller: Caller = { page: name, gone: end.signal };
    const link = new CallLink(
      (text) => socket.send(text),
      (channel, method, args) => this.#answer(channel, method, args, caller),
    );
    const page: Page = { name, socket, link, listening: new Set() };
    this.#pages.push(page);
    for (const go of this.#awaited.splice(0)) go();
    socket.on('message', (data) => this.#receive(page, String(data)));
    socket.on('close', () => {
      this.#pages.splice(this.#pages.indexOf(page), 1);
      link.close();
      end.abort();
    });
    socket.send(encode({ type: 'hello', settings: this.settings } satisfies Message));
  }

  #receive(page: Page, text: string): void {
    const message = readMessage(text);
    if (!message) {
      page.socket.close(1003, 'Not a message');
      return;
    }
    if (page.link.receive(message)) return;
    if (message.type === 'listen') {
      page.listening.add(message.channel);
      this.#listenHandlers.get(message.channel)?.();
    } else if (message.type === 'unlisten') {
      page.listening.delete(message.channel);
    }
  }

  #nextPage(patience: number): Promise<void> {
    return new Promise((resolve) => {
      const timer = setTimeout(resolve, patience);
      this.#awaited.push(() => {
        clearTimeout(timer);
        resolve();
      });
    });
  }

  async #answer(channel: string, method: string, args: unknown, caller: Caller): Promise<unknown> {
    for (const handler of this.#handlers.get(channel) ?? []) {
      try {
        return await handler(method, args, caller);
      } catch (error) {
        if (!(error instanceof HostError && error.code === 'not_implemented')) throw error;
      }
    }
    throw notImplemented(method);
  }
}

function readMessage(text: string): Message | null {
  try {
    const message: unknown = JSON.parse(text);
    return isJsonObject(message) ? (message as Message) : null;
  } catch {
    return null;
  }
}
