import { inBackground } from '../../base/in-background';
import type { Scope } from '../../base/scope';
import { host } from '../../host/current';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { MusicPlaybackController } from '../playback/music-playback-controller';

/** The display moves 20 times a second. */
const TICK = 50;

interface MeterPage {
  player: Pick<MusicPlaybackController, 'setVuMeterEnabled'>;
  scope: Scope;
  /** Why the sound cannot be measured without the user's leave. */
  refusal: string;
}

/** Turns the screen on its side and has the host measure the sound, until the page closes. */
export async function openMeter({ player, scope, refusal }: MeterPage): Promise<void> {
  const { app, permissions } = host();
  inBackground(app.setWide(true));
  scope.add(() => {
    inBackground(player.setVuMeterEnabled(false));
    inBackground(app.setWide(false));
  });
  const isGranted = (await permissions.request('microphone')) === 'granted';
  if (scope.closed) return;
  if (isGranted) await player.setVuMeterEnabled(true);
  else dialogHost.showToast(refusal, 'warning');
}

/** Runs while something moves: a display at rest costs nothing. */
export class Ticker {
  #timer: ReturnType<typeof setInterval> | undefined;

  /** `tick` answers whether everything has come to rest. */
  constructor(
    private readonly tick: () => boolean,
    private readonly scope: Scope,
  ) {
    scope.add(() => clearInterval(this.#timer));
  }

  run(): void {
    if (this.#timer !== undefined || this.scope.closed) return;
    this.#timer = setInterval(() => {
      if (!this.tick()) return;
      clearInterval(this.#timer);
      this.#timer = undefined;
    }, TICK);
  }
}
