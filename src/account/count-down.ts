import { makeAutoObservable } from 'mobx';
import type { Scope } from '../base/scope';

/** Seconds until another SMS code may be asked for; 0 when none are left. */
export class CountDown {
  secondsLeft = 0;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(scope: Scope) {
    makeAutoObservable(this);
    scope.add(() => clearInterval(this.#timer));
  }

  /** Follows the clock, because timers of a hidden page come late. */
  start(seconds: number): void {
    clearInterval(this.#timer);
    const endsAt = Date.now() + seconds * 1000;
    this.secondsLeft = seconds;
    this.#timer = setInterval(() => {
      this.secondsLeft = Math.max(0, Math.round((endsAt - Date.now()) / 1000));
      if (this.secondsLeft === 0) clearInterval(this.#timer);
    }, 1000);
  }
}
