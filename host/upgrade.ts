import { notImplemented } from '../src/host/call-link';
import type { DeviceControls } from './device';
import type { HostServer } from './service';

export interface UpgradeControls {
  /** The newer version that there is; null: none. */
  offer: { versionName: string; updateDesc: string } | null;
  /** The next download breaks off half-way. */
  breaksOff: boolean;
}

const SIZE = 52_428_800;
const STEPS = 20;
const STEP_TIME = 80;

/**
 * Newer versions of the app. Nothing is downloaded here: the figures run as on a phone, then the
 * phone says that it has the new version, and the app starts again.
 */
export function serveUpgrade(server: HostServer, device: DeviceControls): UpgradeControls {
  const controls: UpgradeControls = { offer: newerVersion(), breaksOff: false };
  let timer: ReturnType<typeof setInterval> | undefined;
  server.onClose(() => clearInterval(timer));

  server.handle('app_upgrade', (method, args) => {
    if (method === 'getUpgradeInfo') return controls.offer ? describe(controls.offer) : '';
    if (method === 'exitApp') return server.layer.call('window', 'restart');
    if (method !== 'startUpgrade') throw notImplemented(method);
    download((args as { versionName: string }).versionName);
    return null;
  });

  function download(version: string): void {
    if (timer) return; // It is under way, and the app looks on again.
    let step = 0;
    timer = setInterval(() => {
      step++;
      const isLost = controls.breaksOff && step > STEPS / 2;
      const isDone = step === STEPS;
      const status = isLost ? 'failed' : isDone ? 'complete' : 'downloading';
      const downloadedSize = (SIZE / STEPS) * step;
      server.emit('app_upgrade_progress', { downloadedSize, totalSize: SIZE, status });
      if (!isLost && !isDone) return;
      clearInterval(timer);
      timer = undefined;
      controls.breaksOff = false;
      if (isDone) install(version);
    }, STEP_TIME);
  }

  function install(version: string): void {
    device.package.version = version;
    controls.offer = null;
  }

  return controls;
}

/** As whoever starts the stand-in says, e.g. `NEWER_VERSION=1.1.0`. */
function newerVersion(): UpgradeControls['offer'] {
  const versionName = process.env.NEWER_VERSION;
  return versionName ? { versionName, updateDesc: '1. 播放更流畅\n2. 修复已知问题' } : null;
}

function describe({ versionName, updateDesc }: NonNullable<UpgradeControls['offer']>): string {
  return JSON.stringify({
    versionCode: 2,
    versionName,
    apkUrl: 'https://upgrade.invalid/app.apk',
    apkSize: SIZE,
    updateDesc,
  });
}
