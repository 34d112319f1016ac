import { isJsonObject, parseJson } from '../../base/json';
import { flag, integer, type RecordOf, record, text } from '../../base/json-readers';
import { errorText } from '../../base/mask-secrets';
import { host } from '../../host/current';
import { HostError, type Unsubscribe } from '../../host/host';
import { logcate } from '../../host/log';

/** A newer version of the app. The host gets back all of it, and alone knows what most of it means. */
const upgradeInfoEntity = record({
  appid: text,
  name: text,
  packageName: text,
  versionCode: integer,
  versionName: text,
  apkUrl: text,
  apkCdnUrl: text,
  useCdnDownloadHost: flag,
  apkMd5: text,
  apkSize: integer,
  signatureSha1: text,
  shortDesc: text,
  updateDesc: text,
  upgradeType: integer,
});
export type UpgradeInfoEntity = RecordOf<typeof upgradeInfoEntity>;

export class UpgradeProgress {
  constructor(
    readonly downloadedSize: number,
    readonly totalSize: number,
    /** "complete" and "failed" end it; anything else says that it goes on. */
    readonly status: string | null,
  ) {}

  /** From 0 to 1. */
  get share(): number {
    return this.totalSize < 1 ? 0 : Math.min(1, this.downloadedSize / this.totalSize);
  }

  get progressText(): string {
    if (this.totalSize < 1) return '0%';
    return `${((this.downloadedSize / this.totalSize) * 100).toFixed(1)}%`;
  }

  get sizeText(): string {
    if (this.totalSize < 1) return '0 / 0';
    return `${shortSize(this.downloadedSize)} / ${shortSize(this.totalSize)}`;
  }
}

const KB = 1024;
const MB = KB * 1024;
const GB = MB * 1024;

function shortSize(bytes: number): string {
  if (bytes < KB) return `${bytes}B`;
  if (bytes < MB) return `${(bytes / KB).toFixed(1)}KB`;
  if (bytes < GB) return `${(bytes / MB).toFixed(1)}MB`;
  return `${(bytes / GB).toFixed(1)}GB`;
}

const channel = () => host().methodChannel('app_upgrade');
let stopListening: Unsubscribe | null = null;

/** The host finds newer versions, downloads and installs them; the app asks for it and looks on. */
export const AppUpgradeUtils = {
  /** Null: this is the newest. So it is when nobody says where to get another. */
  async startGetUpgradeInfo(): Promise<UpgradeInfoEntity | null> {
    const answer = await channel().invoke('getUpgradeInfo', {});
    if (typeof answer !== 'string' || answer === '') return null;
    const info = upgradeInfoEntity(parseJson(answer));
    return info.apkUrl ? info : null;
  },

  /** Ends once the host has taken the request; `onProgress` hears of everything that follows. */
  async startUpgrade(
    info: UpgradeInfoEntity,
    onProgress: (progress: UpgradeProgress) => void,
  ): Promise<void> {
    const fail = () => onProgress(new UpgradeProgress(0, 0, 'failed'));
    AppUpgradeUtils.cancelProgressListener();
    stopListening = host()
      .eventChannel('app_upgrade_progress')
      .listen(
        (event) => isJsonObject(event) && onProgress(readProgress(event)),
        (error) => {
          logcate(`升级进度监听错误: ${errorText(error)}`);
          fail();
        },
      );
    try {
      await channel().invoke('startUpgrade', upgradeInfoEntity.write(info));
    } catch (error) {
      if (!(error instanceof HostError)) throw error;
      logcate(`升级失败: ${errorText(error)}`);
      AppUpgradeUtils.cancelProgressListener();
      fail();
    }
  },

  cancelProgressListener(): void {
    stopListening?.();
    stopListening = null;
  },

  /** The installer can then run, and starts the new version. */
  async exitApp(): Promise<void> {
    await channel()
      .invoke('exitApp')
      .catch((error) => logcate(`退出应用失败: ${errorText(error)}`));
  },
};

const progressEvent = record({ downloadedSize: integer, totalSize: integer, status: text });

function readProgress(event: unknown): UpgradeProgress {
  const { downloadedSize, totalSize, status } = progressEvent(event);
  return new UpgradeProgress(downloadedSize ?? 0, totalSize ?? 0, status);
}
