/**
 * A list is read page after page while the user's other devices change it. What leaves a page that was
 * read before, because it is removed or corrected, moves others onto that page: they would not be heard
 * of.
 */
export class MovedRows {
  readonly #heard = new Set<string>();
  #total = 0;
  areThere = false;

  /** The next page; answers how many of its rows are new. */
  add(paths: readonly string[], total: number): number {
    const before = this.#heard.size;
    for (const path of paths) this.#heard.add(path);
    const count = this.#heard.size - before;
    this.areThere ||= total < this.#total || count < paths.length;
    this.#total = total;
    return count;
  }
}
