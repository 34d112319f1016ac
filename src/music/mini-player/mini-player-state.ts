import { makeAutoObservable, reaction } from 'mobx';
import type { Scope } from '../../base/scope';
import type { MusicPlaybackController } from '../playback/music-playback-controller';

/** So far to the left, or so fast, and the bar is gone. */
const FAR = -80;
const FAST = -0.5;

/** Where the bar lies, and whether the user has swiped it away. */
export class MiniPlayerState {
  /** From the top of the screen; null until the user has moved it. */
  top: number | null = null;
  swipe = 0;
  isDismissed = false;

  constructor(player: MusicPlaybackController, scope: Scope) {
    makeAutoObservable(this);
    scope.add(
      reaction(
        () => player.currentTrack?.path,
        () => this.comeBack(),
      ),
    );
  }

  /** With the next song, and when the user comes back to the music. */
  comeBack(): void {
    this.isDismissed = false;
    this.swipe = 0;
  }

  moveTo(top: number): void {
    this.top = top;
  }

  /** It moves to the left only. */
  swipeTo(distance: number): void {
    this.swipe = Math.min(0, distance);
  }

  /** `speed` in pixels a millisecond. */
  letGo(speed: number): void {
    this.isDismissed = this.swipe <= FAR || (this.swipe < 0 && speed < FAST);
    this.swipe = 0;
  }
}
