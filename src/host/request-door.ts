/*
 * Carries many HTTP requests side by side over a single socket, telling them apart by a number
 * given to each. A request is sent as one frame and waits in a map; answer frames with its number
 * add to the entry until one marks the end, and then the promise resolves with the joined body. An
 * error frame, an abort or a lost socket rejects it instead and removes the entry, so frames that
 * come later find nothing and are dropped.
 */
import { toBase64 } from '../base/base64';
import { HostError, type HttpDoor, type HttpRequest, type HttpResponse } from './host';
import { type HostPlace, LiveSocket } from './live-socket';
import { fromWireError, type WireError } from './wire';

/** A frame from the host: its JSON head; the bytes that follow belong to the answer's body. */
interface AnswerHead {
  id: number;
  status?: number;
  statusText?: string;
  headers?: Record<string, string>;
  url?: string;
  end?: boolean;
  error?: WireError;
}

interface Open {
  head: AnswerHead | null;
  parts: Uint8Array[];
  resolve(response: HttpResponse): void;
  reject(error: HostError): void;
}

/** Requests to other servers, many at once over the "/requests" socket. */
export class RequestDoor implements HttpDoor {
  readonly #socket: LiveSocket;
  readonly #open = new Map<number, Open>();
  #nextId = 1;

  constructor(private readonly place: HostPlace) {
    this.#socket = new LiveSocket(place, '/requests', {
      message: (data) => this.#receive(data as ArrayBuffer),
      // Answers can't continue on the next socket, so whatever is open now fails; repeating a
      // request is up to the caller.
      closed: () => {
        for (const id of [...this.#open.keys()]) this.#fail(id, new HostError('disconnected'));
      },
    });
  }

  request(request: HttpRequest): Promise<HttpResponse> {
    const { body, signal, ...head } = request;
    if (signal?.aborted) return Promise.reject(new HostError('cancelled'));
    const id = this.#nextId++;
    // Rejects at once, without waiting for the host to confirm.
    const cancel = () => {
      this.#socket.send(joinFrame({ id, cancel: true }));
      this.#fail(id, new HostError('cancelled'));
    };
    signal?.addEventListener('abort', cancel, { once: true });
    const answer = new Promise<HttpResponse>((resolve, reject) => {
      this.#open.set(id, { head: null, parts: [], resolve, reject });
      // An empty string becomes zero bytes, not null, so `hasBody` tells an empty body from none.
      const bytes = typeof body === 'string' ? new TextEncoder().encode(body) : (body ?? null);
      this.#socket.send(joinFrame({ ...head, id, hasBody: bytes !== null }, bytes));
    });
    // One signal may serve many requests; without this its listeners would pile up.
    return answer.finally(() => signal?.removeEventListener('abort', cancel));
  }

  address(url: string, headers: Record<string, string> = {}): string {
    const text = new TextEncoder().encode(JSON.stringify({ url, headers }));
    const code = toBase64(text);
    // Makes the code fit for a path: 'a+b/c==' becomes 'a-b_c'.
    const safe = code.replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');
    return `${this.place.origin}/proxy/${safe}`;
  }

  close(): void {
    this.#socket.close();
  }

  #receive(data: ArrayBuffer): void {
    const { head, body } = splitFrame<AnswerHead>(new Uint8Array(data));
    const open = this.#open.get(head.id);
    if (!open) return;
    if (head.error) {
      this.#fail(head.id, fromWireError(head.error));
      return;
    }
    // Status and headers are taken from the first frame; later heads count only for their end or
    // error.
    open.head ??= head;
    if (body.length) open.parts.push(body);
    if (!head.end) return;
    this.#open.delete(head.id);
    open.resolve({
      status: open.head.status ?? 0,
      statusText: open.head.statusText ?? '',
      headers: open.head.headers ?? {},
      url: open.head.url ?? '',
      body: joinBytes(open.parts),
    });
  }

  #fail(id: number, error: HostError): void {
    this.#open.get(id)?.reject(error);
    this.#open.delete(id);
  }
}

/** A frame is the length of its JSON head (4 bytes, highest first), the head, and the body. */
export function joinFrame(head: unknown, body?: Uint8Array | null): Uint8Array<ArrayBuffer> {
  // The length counts bytes, not characters. {"id":1} takes 8, so the body starts at byte 12.
  const text = new TextEncoder().encode(JSON.stringify(head));
  const frame = new Uint8Array(4 + text.length + (body?.length ?? 0));
  new DataView(frame.buffer).setUint32(0, text.length);
  frame.set(text, 4);
  if (body) frame.set(body, 4 + text.length);
  return frame;
}

export function splitFrame<Head>(frame: Uint8Array): { head: Head; body: Uint8Array } {
  // The offset matters when the frame is itself a view into a larger buffer. The body returned is
  // a view too, not a copy.
  const length = new DataView(frame.buffer, frame.byteOffset).getUint32(0);
  const head = JSON.parse(new TextDecoder().decode(frame.subarray(4, 4 + length)));
  return { head, body: frame.subarray(4 + length) };
}

function joinBytes(parts: Uint8Array[]): Uint8Array {
  if (parts.length === 1 && parts[0]) return parts[0];
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}
