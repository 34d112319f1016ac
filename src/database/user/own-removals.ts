import { KeptValue } from '../../app/kept-value';

/** By the log in which they will stand. */
type Removals = Readonly<Record<string, readonly string[]>>;

const kept = new KeptValue<Removals>('own_removals', {});

/**
 * What this phone has told the account's server to remove. The server lists the removals of all
 * devices without saying which was whose: ours are passed over once, so that nothing goes that was
 * added again since.
 */
export const OwnRemovals = {
  /** `send` answers whether the server has taken it: otherwise it will not stand in its log. */
  async tell(
    log: string,
    removed: readonly string[],
    send: () => Promise<boolean>,
  ): Promise<boolean> {
    await add(log, removed);
    try {
      const isTaken = await send();
      if (!isTaken) await drop(log, removed);
      return isTaken;
    } catch (error) {
      await drop(log, removed);
      throw error;
    }
  },

  /** The server has done it. */
  add,

  /** For one reading of a log. */
  async of(log: string): Promise<OwnRemovalsOfLog> {
    return new OwnRemovalsOfLog(log, (await kept.get())[log] ?? []);
  },

  forgetAll: () => kept.clear(),
};

export class OwnRemovalsOfLog {
  readonly #left: string[];
  #met: string[] = [];

  constructor(
    private readonly log: string,
    removed: readonly string[],
  ) {
    this.#left = [...removed];
  }

  /** Whether this is one of ours; each counts once. */
  take(removed: string): boolean {
    const place = this.#left.indexOf(removed);
    if (place < 0) return false;
    this.#left.splice(place, 1);
    this.#met.push(removed);
    return true;
  }

  /** What was met so far will not come again. */
  async settle(): Promise<void> {
    const met = this.#met;
    this.#met = [];
    await drop(this.log, met);
  }

  /** The log was read to its end: whatever it did not hold never got there. */
  async finish(): Promise<void> {
    await drop(this.log, [...this.#met, ...this.#left]);
  }
}

function add(log: string, removed: readonly string[]): Promise<void> {
  return kept.change((all) => ({ ...all, [log]: [...(all[log] ?? []), ...removed] }));
}

function drop(log: string, removed: readonly string[]): Promise<void> {
  return kept.change((all) => {
    const counts = new Map<string, number>();
    for (const each of removed) counts.set(each, (counts.get(each) ?? 0) + 1);
    const left = (all[log] ?? []).filter((each) => {
      const count = counts.get(each) ?? 0;
      counts.set(each, count - 1);
      return count <= 0;
    });
    const { [log]: _, ...others } = all;
    return left.length > 0 ? { ...others, [log]: left } : others;
  });
}
