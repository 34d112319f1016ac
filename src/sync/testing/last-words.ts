/** What the user has said of a thing, and which phone has told nobody yet; null: all can know it. */
interface Word {
  readonly value: unknown;
  readonly waitsOn: number | null;
}

/** What goes with a film when it is removed. */
const ABOUT_FILM = ['heart', 'position', 'title'];

/**
 * The plain model: of each thing the user's last word counts. Things are named by a kind and a key:
 * "heart 115://a.mkv". Where a phone could not tell what he said there, and he said something else
 * elsewhere, either may win in the end.
 */
export class LastWords {
  readonly #words = new Map<string, readonly Word[]>();

  /** `isTold`: the servers were well. */
  say(phone: number, thing: string, value: unknown, isTold = true): void {
    const others = this.#wordsOf(thing).filter(
      ({ waitsOn }) => waitsOn !== null && waitsOn !== phone,
    );
    this.#words.set(thing, [...others, { value, waitsOn: isTold ? null : phone }]);
    if (value !== false || !thing.startsWith('kept ')) return;
    // Whether it is there again when the film is, is nobody's promise.
    for (const about of ABOUT_FILM) this.leaveOpen(thing.replace('kept', about));
  }

  /** Nobody knows whether the server has done this: it may be so, or as it was. */
  sayPerhaps(thing: string, value: unknown): void {
    const words = this.#wordsOf(thing);
    if (words.length > 0) this.#words.set(thing, [...words, { value, waitsOn: null }]);
  }

  /** From now on anything may be true of it, as long as all phones agree. */
  leaveOpen(thing: string): void {
    this.#words.delete(thing);
  }

  /** The phone was opened while the servers were well. */
  tellAll(phone: number): void {
    for (const [thing, words] of this.#words) {
      const told = words.map((word) =>
        word.waitsOn === phone ? { ...word, waitsOn: null } : word,
      );
      this.#words.set(thing, told);
    }
  }

  get things(): Iterable<string> {
    return this.#words.keys();
  }

  /** What may be true of a thing; null: anything. */
  expected(thing: string): readonly unknown[] | null {
    const words = this.#wordsOf(thing);
    return words.length > 0 ? words.map(({ value }) => value) : null;
  }

  #wordsOf(thing: string): readonly Word[] {
    return this.#words.get(thing) ?? [];
  }
}
