import type { Skip } from '../../player/skips';
import { element } from '../element';

/** The film must run into a stretch: whoever moves into its middle wants to see it. In milliseconds. */
const EDGE = 2500;

/**
 * Leads past intro and credits: by itself, but each only once, so that whoever goes back sees them; or
 * by a button.
 */
export class Skipper {
  readonly button = element('button', {});
  #skips: readonly Skip[] = [];
  readonly #done = new Set<string>();

  constructor(
    private readonly video: HTMLVideoElement,
    private readonly skipped: (name: string) => void,
  ) {
    this.button.type = 'button';
    this.button.className = 'skip';
    this.button.hidden = true;
    this.button.addEventListener('click', () => {
      const offered = this.#offered();
      if (offered) this.#pass(offered);
    });
    video.addEventListener('timeupdate', () => this.#check());
  }

  set(skips: readonly Skip[]): void {
    this.#skips = skips;
    this.#check();
  }

  #check(): void {
    const offered = this.#offered();
    this.button.hidden = !offered;
    if (offered) this.button.textContent = `跳过${offered.name}`;
    if (this.video.paused || this.video.seeking) return;
    const time = this.video.currentTime * 1000;
    const entered = this.#skips.find(({ name, from, isOffered }) => {
      return !isOffered && !this.#done.has(name) && time >= from && time < from + EDGE;
    });
    if (!entered) return;
    this.#done.add(entered.name);
    if (this.#pass(entered)) this.skipped(entered.name);
  }

  #offered(): Skip | undefined {
    const time = this.video.currentTime * 1000;
    return this.#skips.find((skip) => {
      return skip.isOffered && time >= skip.from && time < this.#endOf(skip) * 1000 - 500;
    });
  }

  #pass(skip: Skip): boolean {
    const end = this.#endOf(skip);
    if (end <= this.video.currentTime) return false;
    this.video.currentTime = end;
    return true;
  }

  /** In seconds. */
  #endOf({ to }: Skip): number {
    return to === null ? this.video.duration : to / 1000;
  }
}
