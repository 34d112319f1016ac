/** Where the host listens and how to reach it; tests outside a browser bring their own. */
export interface HostPlace {
  /** E.g. "http://127.0.0.1:4180", without a slash at its end. */
  origin: string;
  openSocket(path: string): WebSocket;
  fetch: typeof fetch;
}

export function browserPlace(): HostPlace {
  const origin = location.origin.replace(/^http/, 'ws');
  return {
    origin: location.origin,
    openSocket: (path) => new WebSocket(`${origin}${path}?page=${pageName()}`),
    fetch: (input, init) => fetch(input, init),
  };
}

/** Tells this page from other tabs. All scripts of the page use the same name. */
function pageName(): string {
  const page = globalThis as { hostPageName?: string };
  page.hostPageName ??= crypto.randomUUID();
  return page.hostPageName;
}

export interface SocketEvents {
  /** Each time the socket opens, before anything that waited is sent. */
  opened?(): void;
  message(data: string | ArrayBuffer): void;
  closed?(): void;
}

/** A socket to the host that opens again by itself; what is sent meanwhile waits for it. */
export class LiveSocket {
  #socket: WebSocket | null = null;
  #queue: (string | Uint8Array<ArrayBuffer>)[] = [];
  #attempts = 0;
  #ended = false;

  constructor(
    private readonly place: HostPlace,
    private readonly path: string,
    private readonly events: SocketEvents,
  ) {
    this.#open();
  }

  get isOpen(): boolean {
    return this.#socket?.readyState === 1;
  }

  send(data: string | Uint8Array<ArrayBuffer>): void {
    if (this.isOpen) this.#socket?.send(data);
    else if (!this.#ended) this.#queue.push(data);
  }

  close(): void {
    this.#ended = true;
    this.#queue = [];
    this.#socket?.close();
  }

  #open(): void {
    const socket = this.place.openSocket(this.path);
    socket.binaryType = 'arraybuffer';
    this.#socket = socket;
    socket.addEventListener('open', () => {
      this.#attempts = 0;
      this.events.opened?.();
      for (const data of this.#queue.splice(0)) socket.send(data);
    });
    socket.addEventListener('message', (event) => this.events.message(event.data));
    // An error is always followed by "close"; without a listener some platforms throw it.
    socket.addEventListener('error', () => {});
    socket.addEventListener('close', () => {
      if (this.#ended) return;
      this.events.closed?.();
      this.#openAgain();
    });
  }

  #openAgain(): void {
    const wait = Math.min(2000, 100 * 2 ** this.#attempts++);
    setTimeout(() => {
      if (this.#ended) return;
      // A host that was started again has a new secret; loading the page brings it as a cookie.
      this.place.fetch(`${this.place.origin}/`, { cache: 'no-store' }).then(
        () => this.#open(),
        () => this.#openAgain(),
      );
    }, wait);
  }
}
