import { makeAutoObservable } from 'mobx';
import { isUnset, limits, type TimeWindow, times } from './watch-times';

/** The usual values, and those that were set elsewhere: untouched, a wheel leaves them as they are. */
function withValues(usual: readonly number[], ...values: number[]): readonly number[] {
  return [...new Set([...usual, ...values])].sort((one, other) => one - other);
}

/** How long a child may watch each day. */
export class LimitChoice {
  readonly options: readonly number[];
  index: number;

  constructor(limit: number) {
    this.options = withValues(limits, limit);
    this.index = this.options.indexOf(limit);
    makeAutoObservable(this, { options: false });
  }

  readonly turn = (index: number): void => {
    this.index = index;
  };

  get limit(): number {
    return this.options[this.index]!;
  }
}

/** Between which times: two wheels, of which the second stays behind the first. */
export class WindowChoice {
  readonly options: readonly number[];
  start = 0;
  end: number;
  #isTurned = false;

  constructor(private readonly before: TimeWindow) {
    const begin = Math.min(before.begin, times.at(-1)!);
    const end = Math.min(before.end, times.at(-1)!);
    this.options = withValues(times, begin, end);
    this.end = this.options.length - 1;
    if (!isUnset(before)) {
      this.start = this.options.indexOf(begin);
      this.end = this.options.indexOf(end);
    }
    makeAutoObservable<this, 'before'>(this, { options: false, before: false });
  }

  readonly turnStart = (index: number): void => {
    if (index !== this.start) this.#isTurned = true;
    this.start = index;
  };

  readonly turnEnd = (index: number): void => {
    if (index !== this.end) this.#isTurned = true;
    this.end = index;
  };

  /** A wheel rests: a window that would end before it begins is pushed open. */
  readonly settle = (): void => {
    if (!this.#isTurned || this.end > this.start) return;
    this.end = Math.min(this.start + 1, this.options.length - 1);
  };

  get window(): TimeWindow {
    if (!this.#isTurned) return this.before;
    this.settle();
    return { begin: this.options[this.start]!, end: this.options[this.end]! };
  }
}
