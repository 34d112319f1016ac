import { host } from '../host/current';

/**
 * A preference that several places change, each knowing only its own part of it. Changes wait for
 * each other, so that none is lost.
 */
export class KeptValue<T> {
  #lastChange: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly key: string,
    private readonly empty: T,
  ) {}

  async get(): Promise<T> {
    await this.#lastChange;
    return this.#read();
  }

  /** `work` answers the new value; null: it stays as it is. */
  change(work: (value: T) => T | null): Promise<void> {
    return this.#inTurn(async () => {
      const value = work(await this.#read());
      if (value !== null) await host().preferences.set(this.key, value);
    });
  }

  clear(): Promise<void> {
    return this.#inTurn(() => host().preferences.remove(this.key));
  }

  async #read(): Promise<T> {
    return (await host().preferences.get<T>(this.key)) ?? this.empty;
  }

  #inTurn(change: () => Promise<void>): Promise<void> {
    const done = this.#lastChange.then(change);
    this.#lastChange = done.catch(() => {});
    return done;
  }
}
