import { makeObservable, observableRef, reaction } from 'mobx';
import type { AppRouter, StackEntry } from '../app/navigator';
import { giveWay } from '../base/give-way';
import type { Scope } from '../base/scope';

export type Phase = 'entering' | 'resting' | 'leaving';
export interface DrawnEntry {
  entry: StackEntry;
  phase: Phase;
}

/** A touch that is not answered by now feels lost. */
const PATIENCE = 50;

/** What of the stack is on the screen, pages on their way out included. */
export class PageStackState {
  drawn: readonly DrawnEntry[] = [];

  constructor(
    private readonly router: AppRouter,
    scope: Scope,
  ) {
    makeObservable(this, { drawn: observableRef });
    this.drawn = router.entries.map((entry) => ({ entry, phase: 'resting' }));
    scope.add(
      reaction(
        () => router.entries,
        (entries) => this.#follow(entries),
        // A page that is uncovered is there already.
        { scheduler: (follow) => (this.isOpening ? void this.#drawSoon(follow) : follow()) },
      ),
    );
  }

  /** Something was opened and is not on the screen yet. */
  get isOpening(): boolean {
    const { top } = this.router;
    return !this.drawn.some(({ entry }) => entry === top);
  }

  /** A page or sheet is on its way in or out, and what lies under a finger changes. */
  get isMoving(): boolean {
    return this.isOpening || this.drawn.some(({ phase }) => phase !== 'resting');
  }

  /** The end of a page's movement: a closed page is taken away, an open one covers those below. */
  settled(entry: StackEntry): void {
    const moved = this.drawn.find((one) => one.entry === entry);
    if (!moved) return;
    if (moved.phase === 'leaving') this.drawn = this.drawn.filter((one) => one !== moved);
    else {
      // Pages that the new one has replaced had stayed below it until now.
      this.drawn = this.drawn
        .filter((one) => one.phase !== 'leaving' || one.entry.id > entry.id)
        .map((one) => (one === moved ? { entry, phase: 'resting' } : one));
    }
  }

  /** A page wholly behind a resting one need not be drawn. */
  isCovered(index: number): boolean {
    return this.drawn
      .slice(index + 1)
      .some((above) => above.phase === 'resting' && above.entry.presentation === 'page');
  }

  /** Apart from the touch that opens the page, and from the frame that shows it: each is much work. */
  async #drawSoon(draw: () => void): Promise<void> {
    await null; // by then the page has its state
    const ready = this.router.top?.ready?.catch(() => {});
    await Promise.race([ready, new Promise((resolve) => setTimeout(resolve, PATIENCE))]);
    await giveWay();
    draw();
  }

  #follow(entries: readonly StackEntry[]): void {
    const known = new Map(this.drawn.map((one) => [one.entry, one]));
    const isFirst = this.drawn.length === 0;
    const open: DrawnEntry[] = entries.map(
      (entry) => known.get(entry) ?? { entry, phase: isFirst ? 'resting' : 'entering' },
    );
    const leaving = this.drawn
      .filter((one) => !entries.includes(one.entry))
      .map((one): DrawnEntry => ({ entry: one.entry, phase: 'leaving' }));
    this.drawn = [...open, ...leaving].sort((one, other) => one.entry.id - other.entry.id);
  }
}
