import { hurry, type Pause, whenIdle } from './give-way';

/** Every list that was sorted, as long as somebody shows it: a second look costs nothing. */
export class KnownOrders<List extends object, Key extends string, Sorted> {
  readonly #known = new WeakMap<List, Map<Key, Sorted>>();

  constructor(private readonly sort: (list: List, key: Key, pause: Pause) => Promise<Sorted>) {}

  async get(list: List, key: Key, pause: Pause = hurry): Promise<Sorted> {
    const known = this.#known.get(list) ?? new Map<Key, Sorted>();
    this.#known.set(list, known);
    const sorted = known.get(key) ?? (await this.sort(list, key, pause));
    known.set(key, sorted);
    return sorted;
  }

  /** Null when nobody has asked for this order yet. */
  peek(list: List, key: Key): Sorted | null {
    return this.#known.get(list)?.get(key) ?? null;
  }

  /** Sorts ahead of the user's choice, which is then a matter of one frame. */
  async prepare(list: List, keys: readonly Key[]): Promise<void> {
    for (const key of keys) {
      await whenIdle();
      await this.get(list, key, whenIdle);
    }
  }
}
