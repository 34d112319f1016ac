import type { SpectrumData, VuLevels } from '../playback/music-playback-state';
import { clampLevel, LOUD, QUIET } from './decibels';

export const BANDS = 20;

/** A lit column with a cap that stays at its highest point for a while, then falls. */
interface Bar {
  level: number;
  peak: number;
  /** When the peak was last raised, in milliseconds. */
  raisedAt: number;
}

const HOLD = 500;
const SILENCE = 200;
const END = 600;
const NOTHING = 0.01;

const bar = (): Bar => ({ level: 0, peak: 0, raisedAt: 0 });

/** How high the spectrum's columns stand, from 0 to 1, and how long the two channels' bars are. */
export class SpectrumLevels {
  readonly bands: readonly Bar[] = Array.from({ length: BANDS }, bar);
  readonly channels: readonly [left: Bar, right: Bar] = [bar(), bar()];
  #lastFrame = 0;

  hearLevels({ left, right }: VuLevels, now: number): void {
    const part = (decibels: number) => (clampLevel(decibels) - QUIET) / (LOUD - QUIET);
    raise(this.channels[0], part(left), now);
    raise(this.channels[1], part(right), now);
  }

  hearSpectrum({ bands }: SpectrumData, now: number): void {
    this.#lastFrame = now;
    for (const [index, value] of bands.slice(0, BANDS).entries()) {
      raise(this.bands[index]!, value, now);
    }
  }

  /** Moves everything on; answers whether it has come to rest. */
  tick(now: number): boolean {
    const bars = [...this.bands, ...this.channels];
    const silence = now - this.#lastFrame;
    for (const one of bars) {
      const fall = now - one.raisedAt - HOLD;
      // The time counts from the last raise, so peaks fall faster and faster.
      if (fall > 0) one.peak = Math.max(0, one.peak - (fall * 0.8) / 1000);
      if (silence > SILENCE) one.level = Math.max(0, one.level - 0.04);
    }
    const isDark = bars.every(({ level }) => level <= NOTHING);
    return silence > END && isDark && this.bands.every(({ peak }) => peak <= NOTHING);
  }
}

function raise(one: Bar, value: number, now: number): void {
  one.level = one.level * 0.65 + value * 0.35;
  if (one.level <= one.peak) return;
  one.peak = one.level;
  one.raisedAt = now;
}
