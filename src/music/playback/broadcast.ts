import type { Unsubscribe } from '../../host/host';

/** A stream of values for whoever listens at the moment; nothing is kept. */
export class Broadcast<T> {
  readonly #listeners = new Set<(value: T) => void>();

  listen(listener: (value: T) => void): Unsubscribe {
    // A function of its own, so that the same listener may listen twice.
    const own = (value: T) => listener(value);
    this.#listeners.add(own);
    return () => void this.#listeners.delete(own);
  }

  send(value: T): void {
    for (const listener of this.#listeners) listener(value);
  }
}
