import { element } from '../element';
import { clockText } from './clock-text';

interface SeekEvents {
  /** While a finger moves, with the time under it; both in seconds. */
  preview(time: number): void;
  /** When the finger has left. */
  seek(time: number): void;
}

/** Seconds for each touch of an arrow key. */
const STEP = 5;

/** The orange line of a film, wide enough for a finger, with its times at both ends. */
export class SeekBar {
  readonly element: HTMLElement;
  readonly #past = element('span', {}, '0:00');
  readonly #whole = element('span', {}, '0:00');
  readonly #line = element('div', {}, element('i', {}), element('b', {}));
  #duration = 0;
  #time = 0;
  /** The time under the finger that holds the line. */
  #held: number | null = null;

  constructor(events: SeekEvents) {
    const line = this.#line;
    line.className = 'line';
    line.setAttribute('role', 'slider');
    line.setAttribute('aria-label', '播放进度');
    line.tabIndex = 0;
    const move = (event: PointerEvent) => {
      this.#held = this.#timeAt(event.clientX);
      this.#draw(this.#held);
      events.preview(this.#held);
    };
    line.addEventListener('pointerdown', (event) => {
      if (!this.#duration) return;
      line.setPointerCapture(event.pointerId);
      move(event);
    });
    line.addEventListener('pointermove', (event) => {
      if (this.#held !== null) move(event);
    });
    const end = () => {
      if (this.#held !== null) events.seek(this.#held);
      this.#held = null;
    };
    line.addEventListener('pointerup', end);
    line.addEventListener('pointercancel', end);
    line.addEventListener('keydown', ({ key }) => {
      const step = key === 'ArrowRight' ? STEP : key === 'ArrowLeft' ? -STEP : 0;
      if (step) events.seek(Math.max(0, Math.min(this.#duration, this.#time + step)));
    });
    this.element = element('div', {}, this.#past, line, this.#whole);
    this.element.className = 'times';
  }

  show(time: number, duration: number, loaded: number): void {
    this.#duration = duration;
    this.#whole.textContent = clockText(duration);
    this.#line.style.setProperty('--loaded', String(duration ? loaded / duration : 0));
    this.#line.setAttribute('aria-valuemax', String(Math.round(duration)));
    if (this.#held === null) this.#draw(time);
  }

  #draw(time: number): void {
    this.#time = time;
    this.#past.textContent = clockText(time);
    this.#line.style.setProperty('--played', String(this.#duration ? time / this.#duration : 0));
    this.#line.setAttribute('aria-valuenow', String(Math.round(time)));
    this.#line.setAttribute('aria-valuetext', clockText(time));
  }

  #timeAt(x: number): number {
    const { left, width } = this.#line.getBoundingClientRect();
    return Math.max(0, Math.min(1, (x - left) / width)) * this.#duration;
  }
}
