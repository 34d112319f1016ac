import { inTime } from '../../base/in-time';

export type ReportKind = 'start' | 'progress' | 'stop';

interface Report {
  readonly kind: ReportKind;
  readonly send: (signal: AbortSignal) => Promise<unknown>;
  readonly done: (outcome: Promise<unknown> | null) => void;
}

/** So long a report that is under way may still take when the playback has ended; in milliseconds. */
const LAST_MOMENT = 1000;

/**
 * What a server is told of playbacks, one report after the other: one that overtook the end would have
 * the server show the playback as going on. A slow server hears the latest only, and soon of the end.
 */
export class ReportLine {
  #waiting: Report[] = [];
  /** Calls off what is under way. */
  #hurry: (() => void) | null = null;

  /** Ends when the server has heard it, or when a newer report has made it worthless. */
  tell(kind: ReportKind, send: Report['send']): Promise<unknown> {
    return new Promise((done) => {
      if (kind === 'progress') this.#drop(['progress']);
      if (kind === 'stop') this.#drop(['progress', 'start']);
      this.#waiting.push({ kind, send, done });
      if (!this.#hurry) void this.#run();
      else if (kind === 'stop') this.#hurry();
    });
  }

  #drop(kinds: readonly ReportKind[]): void {
    const isWorthless = ({ kind }: Report) => kinds.includes(kind);
    for (const report of this.#waiting.filter(isWorthless)) report.done(null);
    this.#waiting = this.#waiting.filter((report) => !isWorthless(report));
  }

  async #run(): Promise<void> {
    for (let next = this.#waiting.shift(); next; next = this.#waiting.shift()) {
      const control = new AbortController();
      const calledOff = new Promise<null>((resolve) => {
        control.signal.addEventListener('abort', () => resolve(null));
      });
      const outcome = Promise.race([calledOff, next.send(control.signal)]);
      const settled = outcome.catch(() => {});
      // A quick server hears it whole: broken off, it might arrive after the end.
      const hurry = () => void inTime(settled, LAST_MOMENT, null).then(() => control.abort());
      this.#hurry = next.kind === 'stop' ? () => {} : hurry;
      next.done(outcome);
      await settled;
    }
    this.#hurry = null;
  }
}
