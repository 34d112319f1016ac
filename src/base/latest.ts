import type { Scope } from './scope';

/** What a superseded load is told; `Latest.run` swallows it. */
class Superseded extends Error {}

/**
 * The last question wins, not the last answer.
 *
 *     readonly #listing = new Latest(scope);
 *     open(path) {
 *       return this.#listing.run(async (step) => {
 *         const entries = await step(driver.list(path)); // goes no further when a newer run began
 *         this.entries = entries;
 *       });
 *     }
 */
export class Latest {
  #run = 0;

  constructor(readonly scope?: Scope) {}

  /** Answers true when the task came to its end, false when a newer one or the page's end cut it. */
  async run(task: (step: Step) => Promise<void>): Promise<boolean> {
    const run = ++this.#run;
    const check = () => {
      if (run !== this.#run || this.scope?.closed) throw new Superseded();
    };
    try {
      await task(async (answer) => {
        try {
          return await answer;
        } finally {
          check();
        }
      });
      return true;
    } catch (error) {
      if (error instanceof Superseded) return false;
      throw error;
    }
  }

  /** Drops the answers of whatever still runs. */
  cancel(): void {
    this.#run++;
  }
}

/** Waits for an answer; a late one, or a late failure, ends the task silently. */
export type Step = <T>(answer: Promise<T> | T) => Promise<T>;
