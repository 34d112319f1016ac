/*
 * Matches answers to calls by id, so that several calls can be under way at once and be answered
 * in any order. Outgoing calls wait in a map until receive or close settles them; incoming ones go
 * to the answer callback, and its result or error is sent back under the caller's id.
 */
import { HostError } from './host';
import { encode, fromWireError, type Message, toWireError } from './wire';

interface Waiting {
  resolve(result: unknown): void;
  reject(error: HostError): void;
}

/** Calls and their answers over one open socket. Both ends of the socket use it. */
export class CallLink {
  #nextId = 1;
  #waiting = new Map<number, Waiting>();

  constructor(
    private readonly send: (text: string) => void,
    private readonly answer: (channel: string, method: string, args: unknown) => unknown,
  ) {}

  call(channel: string, method: string, args: unknown = null): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const id = this.#nextId++;
      // Encoding comes before the registration: if it throws, the promise rejects and no entry
      // stays behind in the map.
      const text = encode({ type: 'call', id, channel, method, args } satisfies Message);
      // Registered before sending, so that even an answer arriving during send finds its call.
      this.#waiting.set(id, { resolve, reject });
      this.send(text);
    });
  }

  /** True when the message was a call or an answer. */
  receive(message: Message): boolean {
    if (message.type === 'call') {
      void this.#answerCall(message.id, message.channel, message.method, message.args);
      return true;
    }
    if (message.type !== 'answer') return false;
    // An answer whose id is no longer waiting, such as one after close, is dropped but still
    // counts as handled.
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.error) waiting?.reject(fromWireError(message.error));
    else waiting?.resolve(message.result ?? null);
    return true;
  }

  /** The socket is gone: whether an unanswered call was carried out cannot be known. */
  close(): void {
    for (const waiting of this.#waiting.values()) waiting.reject(new HostError('disconnected'));
    this.#waiting.clear();
  }

  async #answerCall(id: number, channel: string, method: string, args: unknown): Promise<void> {
    let text: string;
    try {
      const result = (await this.answer(channel, method, args ?? null)) ?? null;
      // Encoding sits inside the try, so a result that cannot be encoded is answered as an error
      // and the caller is not left waiting.
      text = encode({ type: 'answer', id, result } satisfies Message);
    } catch (error) {
      text = encode({ type: 'answer', id, error: toWireError(error) } satisfies Message);
    }
    this.send(text);
  }
}

export function notImplemented(method: string): HostError {
  return new HostError('not_implemented', `Method ${method} not implemented`);
}
