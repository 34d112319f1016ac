import type { Skip } from '../../player/skips';

/** The film must run into a stretch: whoever moves into its middle wants to see it. In milliseconds. */
const EDGE = 2500;

/** Jumps over intro and credits, each once: whoever goes back then sees them. */
export class Skipper {
  #skips: readonly Skip[] = [];
  readonly #done = new Set<string>();

  constructor(
    private readonly video: HTMLVideoElement,
    private readonly skipped: (name: string) => void,
  ) {
    video.addEventListener('timeupdate', () => this.#check());
  }

  set(skips: readonly Skip[]): void {
    this.#skips = skips;
    this.#check();
  }

  #check(): void {
    const { video } = this;
    if (video.paused || video.seeking) return;
    const time = video.currentTime * 1000;
    const found = this.#skips.find(
      ({ name, from }) => !this.#done.has(name) && time >= from && time < from + EDGE,
    );
    if (!found) return;
    const to = found.to === null ? video.duration : found.to / 1000;
    if (to <= video.currentTime) return;
    this.#done.add(found.name);
    video.currentTime = to;
    this.skipped(found.name);
  }
}
