/*
 * Holds the state behind the about page. Building it starts loading the versions, which the page
 * observes and shows as 1.0.0 until then. Apart from that, tapIcon counts taps and, at the fifth
 * in time, asks the player for its extra log.
 */
import { makeObservable, observable, runInAction } from 'mobx';
import { errorText } from '../base/mask-secrets';
import type { Device } from '../host/host';
import type { VelmoraPlayer } from '../player/velmora-player';
import { dialogHost } from '../ui/dialogs/dialog-host';

interface AboutServices {
  device: Pick<Device, 'package'>;
  player: Pick<VelmoraPlayer, 'getLibVersion' | 'setAvsyncLog'>;
}

const TAPS = 5;
const WITHIN = 1000;

/** Which versions run here, and a hidden switch: quick taps on the icon make the player log more. */
export class AboutUsState {
  appVersion = '1.0.0';
  libVersion = '1.0.0';
  #taps: number[] = [];

  constructor(private readonly services: AboutServices) {
    makeObservable(this, { appVersion: observable, libVersion: observable });
    void this.#loadVersions();
  }

  async #loadVersions(): Promise<void> {
    try {
      const { version } = await this.services.device.package();
      const libVersion = await this.services.player.getLibVersion();
      // Both versions are set together after both calls succeed, so a failure of either leaves
      // both defaults. A null library version keeps the default too.
      runInAction(() => {
        this.appVersion = version;
        this.libVersion = libVersion ?? this.libVersion;
      });
    } catch (error) {
      console.error(`The versions are not known: ${errorText(error)}`);
    }
  }

  /** The time runs from the first tap of a series. */
  readonly tapIcon = (): void => {
    const now = performance.now();
    // With taps at 5000, 5200, 5400, 5600 and 5900 ms the fifth is 900 ms after the first and
    // counts. Had it come at 6100, 1100 ms would exceed the limit and it would start a new series.
    if (now - (this.#taps[0] ?? 0) > WITHIN) this.#taps = [];
    this.#taps.push(now);
    if (this.#taps.length < TAPS) return;
    this.#taps = [];
    void this.#enableAvsyncLog();
  };

  async #enableAvsyncLog(): Promise<void> {
    try {
      await this.services.player.setAvsyncLog();
      dialogHost.showToast('已开启播放日志');
    } catch {
      dialogHost.showToast('开启日志失败', 'warning');
    }
  }
}
