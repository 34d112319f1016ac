/** The order in which the shuffle mode goes through the queue, and where it is. */
export class ShuffleOrder {
  #order: number[] = [];
  #pointer = -1;

  constructor(private readonly random: () => number = Math.random) {}

  /** Draws a new order in which the current song has been played already. */
  beginWith(current: number, length: number): void {
    this.#draw(length);
    const place = this.#order.indexOf(current);
    if (place > 0) this.#order.unshift(...this.#order.splice(place, 1));
    this.#pointer = Math.min(0, length - 1);
  }

  /** Follows a song that was started by other means, or a queue that has changed. */
  follow(current: number, length: number): void {
    if (this.#order.length !== length) this.beginWith(current, length);
    else if (this.#order[this.#pointer] !== current) {
      this.#pointer = Math.max(this.#order.indexOf(current), Math.min(0, length - 1));
    }
  }

  /** After the last song a new round begins, perhaps with the same one. */
  next(current: number, length: number): number | null {
    this.follow(current, length);
    if (this.#pointer + 1 >= length) {
      this.#draw(length);
      this.#pointer = -1;
    }
    return this.#order[++this.#pointer] ?? null;
  }

  previous(current: number, length: number): number | null {
    this.follow(current, length);
    return this.#pointer > 0 ? (this.#order[--this.#pointer] ?? null) : null;
  }

  #draw(length: number): void {
    this.#order = Array.from({ length }, (_, index) => index);
    for (let last = length - 1; last > 0; last--) {
      const other = Math.floor(this.random() * (last + 1));
      [this.#order[last], this.#order[other]] = [this.#order[other]!, this.#order[last]!];
    }
  }
}
