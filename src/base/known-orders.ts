import { hurry, type Pause, whenIdle } from './give-way';

type Rows<Row> = readonly Row[];

/** Every list that was sorted, as long as somebody shows it: a second look costs nothing. */
export class KnownOrders<Row, Key extends string> {
  readonly #known = new WeakMap<Rows<Row>, Map<Key, Rows<Row>>>();

  constructor(
    private readonly sort: (rows: Rows<Row>, key: Key, pause: Pause) => Promise<Rows<Row>>,
  ) {}

  async get(rows: Rows<Row>, key: Key, pause: Pause = hurry): Promise<Rows<Row>> {
    const known = this.#known.get(rows) ?? new Map<Key, Rows<Row>>();
    this.#known.set(rows, known);
    const sorted = known.get(key) ?? (await this.sort(rows, key, pause));
    known.set(key, sorted);
    return sorted;
  }

  /** Null when nobody has asked for this order yet. */
  peek(rows: Rows<Row>, key: Key): Rows<Row> | null {
    return this.#known.get(rows)?.get(key) ?? null;
  }

  /** Sorts ahead of the user's choice, which is then a matter of one frame. */
  async prepare(rows: Rows<Row>, keys: readonly Key[]): Promise<void> {
    for (const key of keys) {
      await whenIdle();
      await this.get(rows, key, whenIdle);
    }
  }
}
