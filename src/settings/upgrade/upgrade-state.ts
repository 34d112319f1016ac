import { makeAutoObservable } from 'mobx';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import { AppUpgradeUtils, type UpgradeInfoEntity, UpgradeProgress } from './app-upgrade-utils';

/** Long enough to read that the app will close. */
const EXIT_AFTER = 2000;

/** One upgrade, from its start to the end of the app. */
export class UpgradeState {
  /** Null until the host has begun. */
  progress: UpgradeProgress | null = null;

  constructor(
    info: UpgradeInfoEntity,
    private readonly close: () => void,
  ) {
    makeAutoObservable<this, 'close'>(this, { close: false });
    AppUpgradeUtils.startUpgrade(info, (progress) => this.#follow(progress)).catch((error) => {
      console.error(`升级失败: ${errorText(error)}`);
      this.#follow(new UpgradeProgress(0, 0, 'failed'));
    });
  }

  get outcome(): 'complete' | 'failed' | null {
    const status = this.progress?.status;
    return status === 'complete' || status === 'failed' ? status : null;
  }

  #follow(progress: UpgradeProgress): void {
    if (this.outcome) return;
    this.progress = progress;
    if (this.outcome === 'complete') setTimeout(() => this.#exit(), EXIT_AFTER);
  }

  #exit(): void {
    this.close();
    inBackground(AppUpgradeUtils.exitApp());
  }
}
