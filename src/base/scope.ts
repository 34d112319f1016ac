/**
 * Everything that a page or a service has opened and must close again: timers, subscriptions,
 * running loads. Who opens something adds its closing at once.
 */
export class Scope {
  readonly #closings: (() => void)[] = [];
  readonly #abort = new AbortController();

  get closed(): boolean {
    return this.#abort.signal.aborted;
  }

  /** For requests that nobody waits for any more once the scope is closed. */
  get signal(): AbortSignal {
    return this.#abort.signal;
  }

  add(close: () => void): void {
    if (this.closed) close();
    else this.#closings.push(close);
  }

  /** `scope.every(1000, …)`: a timer that ends with the scope. */
  every(milliseconds: number, run: () => void): void {
    const timer = setInterval(run, milliseconds);
    this.add(() => clearInterval(timer));
  }

  after(milliseconds: number, run: () => void): void {
    const timer = setTimeout(run, milliseconds);
    this.add(() => clearTimeout(timer));
  }

  close(): void {
    if (this.closed) return;
    this.#abort.abort();
    for (const close of this.#closings.reverse()) close();
    this.#closings.length = 0;
  }
}
