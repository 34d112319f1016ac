import { inTurn } from '../base/in-turn';
import { host } from '../host/current';

/**
 * A preference that several places change, each knowing only its own part of it. Changes wait for
 * each other, so that none is lost.
 */
export class KeptValue<T> {
  readonly #inTurn = inTurn();

  constructor(
    private readonly key: string,
    private readonly empty: T,
  ) {}

  get(): Promise<T> {
    return this.#inTurn(() => this.#read());
  }

  /** `work` answers the new value; null: it stays as it is. */
  change(work: (value: T) => T | null | Promise<T | null>): Promise<void> {
    return this.#inTurn(async () => {
      const value = await work(await this.#read());
      if (value !== null) await host().preferences.set(this.key, value);
    });
  }

  clear(): Promise<void> {
    return this.#inTurn(() => host().preferences.remove(this.key));
  }

  async #read(): Promise<T> {
    return (await host().preferences.get<T>(this.key)) ?? this.empty;
  }
}
