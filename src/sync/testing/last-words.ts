/** What the user has said of a thing, and which phone has told nobody yet; null: all can know it. */
interface Word {
  readonly value: unknown;
  readonly waitsOn: number | null;
}

/**
 * The plain model: of each thing the user's last word counts. Where a phone could not tell what he said
 * there, and he said something else elsewhere, either may win in the end.
 */
export class LastWords {
  readonly #words = new Map<string, readonly Word[]>();

  /** `isTold`: the servers were well. */
  say(phone: number, thing: string, value: unknown, isTold = true): void {
    const others = this.#wordsOf(thing).filter(
      ({ waitsOn }) => waitsOn !== null && waitsOn !== phone,
    );
    this.#words.set(thing, [...others, { value, waitsOn: isTold ? null : phone }]);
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

  /** What is said of one thing holds for another, too. */
  copy(from: string, to: string): void {
    this.#words.set(to, this.#wordsOf(from));
  }

  /** The things that can be wrong, with what may be true of each. */
  *expected(): Generator<readonly [thing: string, values: readonly unknown[]]> {
    for (const [thing, words] of this.#words) yield [thing, words.map(({ value }) => value)];
  }

  #wordsOf(thing: string): readonly Word[] {
    return this.#words.get(thing) ?? [];
  }
}
