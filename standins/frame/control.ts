import type { Fault } from './faults';
import type { RequestFilter, WrittenRequest } from './journal';

/** Talks to a running stand-in from another process, say from a test in a browser. */
export class StandinControl {
  /** `address` is what the setting of the server says, e.g. `settings.mediaApiAddress`. */
  constructor(readonly address: string) {}

  requests(filter: RequestFilter = {}): Promise<WrittenRequest[]> {
    return this.#call('GET', 'requests', filter);
  }

  /** Waits until the server has answered such a request; none came in time: an empty list. */
  waitFor(filter: RequestFilter, milliseconds = 10_000): Promise<WrittenRequest[]> {
    return this.#call('GET', 'requests', { ...filter, wait: milliseconds });
  }

  forgetRequests(): Promise<unknown> {
    return this.#call('DELETE', 'requests');
  }

  setFault(fault: Fault): Promise<unknown> {
    return this.#call('POST', 'faults', {}, fault);
  }

  clearFaults(): Promise<unknown> {
    return this.#call('DELETE', 'faults');
  }

  async #call<T>(method: string, name: string, query: object = {}, body?: unknown): Promise<T> {
    const keys = Object.entries(query).filter(([, value]) => value !== undefined);
    const response = await fetch(
      `${this.address}/standin/${name}?${new URLSearchParams(keys.map(([k, v]) => [k, `${v}`]))}`,
      { method, body: body === undefined ? undefined : JSON.stringify(body) },
    );
    if (!response.ok) throw new Error(`stand-in: ${response.status} ${await response.text()}`);
    return (await response.json()) as T;
  }
}
