import { element } from '../element';

/** Nearer to its end than this part of it, a film begins anew. */
const WATCHED = 0.97;

/** The picture and where it stands; times are in milliseconds. */
export class FilmVideo {
  readonly element = element('video', {});

  /** `began` hears the film's length. Fails where the browser insists on a touch of its own. */
  load(address: string, position: number, began: (duration: number) => void): Promise<void> {
    return this.#open(address, () => {
      const start = position / 1000;
      if (start < this.element.duration * WATCHED) this.moveTo(start);
      began(this.duration);
    });
  }

  /** Goes on in another quality, where the film stands. */
  async change(address: string, isPaused = this.element.paused): Promise<void> {
    const { currentTime } = this.element;
    const playing = this.#open(address, () => this.moveTo(currentTime));
    if (isPaused) this.element.pause();
    await playing;
  }

  get position(): number {
    return Math.round(this.element.currentTime * 1000);
  }

  /** 0 while it is not known. */
  get duration(): number {
    const { duration } = this.element;
    return Number.isFinite(duration) ? Math.round(duration * 1000) : 0;
  }

  setSpeed(speed: number): void {
    this.element.defaultPlaybackRate = speed;
    this.element.playbackRate = speed;
  }

  /**
   * In seconds. Chromium forgets where it was going when the film is paused on the way, and stands
   * at 0.
   */
  moveTo(time: number): void {
    const video = this.element;
    video.currentTime = time;
    const check = () => {
      if (video.paused && video.currentTime === 0) video.currentTime = time;
    };
    video.addEventListener('seeked', check, { once: true });
  }

  end(): void {
    this.element.removeAttribute('src');
    this.element.load();
  }

  #open(address: string, ready: () => void): Promise<void> {
    this.element.addEventListener('loadedmetadata', ready, { once: true });
    this.element.src = address;
    return this.element.play();
  }
}
