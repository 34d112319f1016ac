/**
 * What a walk has found and nobody has taken yet. The walk never waits for the one reader: it puts
 * in as much as it likes.
 */
export class ItemStream<T> {
  #items: T[] = [];
  #isClosed = false;
  #wake: (() => void) | null = null;

  push(item: T): void {
    this.#items.push(item);
    this.#wake?.();
  }

  /** Nothing more will come. */
  close(): void {
    this.#isClosed = true;
    this.#wake?.();
  }

  /** The next items in their order, as soon as there are so many; fewer, or none, at the end. */
  async take(count: number): Promise<T[]> {
    while (this.#items.length < count && !this.#isClosed) {
      await new Promise<void>((resolve) => {
        this.#wake = resolve;
      });
    }
    this.#wake = null;
    return this.#items.splice(0, count);
  }

  /** All that is there, as soon as there is anything; nothing at the end. */
  async takeAll(): Promise<T[]> {
    const [first] = await this.take(1);
    return first === undefined ? [] : [first, ...this.#items.splice(0)];
  }
}
