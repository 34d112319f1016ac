import { inBackground } from './in-background';
import type { Scope } from './scope';

/**
 * Gathers many requests for the same work into few runs. The first one runs at once; those that come
 * while it runs or rests make one more run together.
 */
export class Gathered {
  #busy = false;
  #again = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** `rest` is the least time from one start to the next, in milliseconds. */
  constructor(
    private readonly work: () => Promise<void>,
    private readonly rest: number,
    private readonly scope: Scope,
  ) {
    scope.add(() => clearTimeout(this.#timer));
  }

  request(): void {
    this.#again = this.#busy;
    if (!this.#busy) void this.#run();
  }

  async #run(): Promise<void> {
    this.#busy = true;
    const began = performance.now();
    const work = this.work();
    inBackground(work);
    await Promise.allSettled([work]);
    const took = performance.now() - began;
    if (this.scope.closed) return;
    // Long work must not fill all the time there is.
    this.#timer = setTimeout(
      () => {
        this.#busy = false;
        if (this.#again) this.request();
      },
      Math.max(this.rest - took, took * 2),
    );
  }
}
