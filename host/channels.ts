import type { WebSocket } from 'ws';
import { CallLink, notImplemented } from '../src/host/call-link';
import { HostError } from '../src/host/host';
import { encode, type Message } from '../src/host/wire';

type Handler = (method: string, args: unknown) => unknown;

interface Page {
  socket: WebSocket;
  link: CallLink;
  listening: Set<string>;
}

/** The channels of all open pages. The page that connected last answers the host's calls. */
export class Channels {
  #handlers = new Map<string, Handler[]>();
  #listenHandlers = new Map<string, () => void>();
  #pages: Page[] = [];

  #awaited: (() => void)[] = [];

  /** `patience`: how long a call waits for a page to connect, in milliseconds. */
  constructor(
    private readonly settings: Record<string, string>,
    private readonly patience = 0,
  ) {}

  /** Several parts may answer on one channel: what one does not implement, the next is asked. */
  handle(channel: string, handler: Handler): void {
    this.#handlers.set(channel, [...(this.#handlers.get(channel) ?? []), handler]);
  }

  onListen(channel: string, onListen: () => void): void {
    this.#listenHandlers.set(channel, onListen);
  }

  async call(channel: string, method: string, args?: unknown): Promise<unknown> {
    if (!this.#pages.length && this.patience) await this.#nextPage();
    const page = this.#pages.at(-1);
    if (!page) throw new HostError('disconnected', 'The app is not open');
    return page.link.call(channel, method, args);
  }

  emit(channel: string, event: unknown): void {
    const text = encode({ type: 'event', channel, event: event ?? null } satisfies Message);
    for (const page of this.#pages) {
      if (page.listening.has(channel)) page.socket.send(text);
    }
  }

  connect(socket: WebSocket): void {
    const link = new CallLink(
      (text) => socket.send(text),
      (channel, method, args) => this.#answer(channel, method, args),
    );
    const page: Page = { socket, link, listening: new Set() };
    this.#pages.push(page);
    for (const go of this.#awaited.splice(0)) go();
    socket.on('message', (data) => this.#receive(page, String(data)));
    socket.on('close', () => {
      this.#pages.splice(this.#pages.indexOf(page), 1);
      link.close();
    });
    socket.send(encode({ type: 'hello', settings: this.settings } satisfies Message));
  }

  #receive(page: Page, text: string): void {
    let message: Message;
    try {
      message = JSON.parse(text);
    } catch {
      page.socket.close(1003, 'Not JSON');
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

  #nextPage(): Promise<void> {
    return new Promise((resolve) => {
      const timer = setTimeout(resolve, this.patience);
      this.#awaited.push(() => {
        clearTimeout(timer);
        resolve();
      });
    });
  }

  async #answer(channel: string, method: string, args: unknown): Promise<unknown> {
    for (const handler of this.#handlers.get(channel) ?? []) {
      try {
        return await handler(method, args);
      } catch (error) {
        if (!(error instanceof HostError && error.code === 'not_implemented')) throw error;
      }
    }
    throw notImplemented(method);
  }
}
