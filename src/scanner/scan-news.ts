import { type AppEventBus, type ScannedContent, ScraperMediaUpdatedEvent } from '../app/events';

const FIRST_REST = 1000;
const LONGEST_REST = 10_000;

/**
 * Pages read the whole library again when they hear of new rows, and the scan waits meanwhile. So
 * they hear of them at once, then less and less often, and at the end.
 */
export class ScanNews {
  #rest = FIRST_REST;
  #isUntold = false;
  #timer: ReturnType<typeof setTimeout> | null = null;

  constructor(
    private readonly events: Pick<AppEventBus, 'fire'>,
    private readonly contentType: ScannedContent,
  ) {}

  /** Rows were stored. */
  readonly add = (): void => {
    this.#isUntold = true;
    if (this.#timer === null) this.#tell();
  };

  end(): void {
    if (this.#timer !== null) clearTimeout(this.#timer);
    this.#fire();
  }

  #tell(): void {
    this.#timer = null;
    if (!this.#isUntold) return;
    this.#fire();
    this.#timer = setTimeout(() => this.#tell(), this.#rest);
    this.#rest = Math.min(this.#rest * 2, LONGEST_REST);
  }

  #fire(): void {
    if (this.#isUntold) this.events.fire(new ScraperMediaUpdatedEvent(this.contentType));
    this.#isUntold = false;
  }
}
