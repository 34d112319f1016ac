import { observer } from 'mobx-react-lite';
import DoneIcon from '~icons/ic/round-check-circle';
import FailedIcon from '~icons/ic/round-error';
import { askBehindBox } from '../../ui/dialogs/behind-box';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import cards from '../../ui/dialogs/dialogs.module.css';
import { Spinner } from '../../ui/spinner';
import { AppUpgradeUtils, type UpgradeInfoEntity, type UpgradeProgress } from './app-upgrade-utils';
import styles from './upgrade-dialog.module.css';
import { UpgradeState } from './upgrade-state';

/** Asks for a newer version, and installs it when the user wants it. */
export async function checkForUpdates(): Promise<void> {
  const ask = async () => (await AppUpgradeUtils.startGetUpgradeInfo()) ?? 'newest';
  const info = await askBehindBox(null, ask).catch(() => 'failed' as const);
  if (info === 'failed') return dialogHost.showToast('获取升级信息失败', 'warning');
  if (info === 'newest') return dialogHost.showToast('当前已是最新版本');
  if (!info) return;
  showCommonDialog(
    info.updateDesc ?? '',
    () => showUpgrade(info),
    `检查有最新版本：${info.versionName ?? ''}`,
    { confirmText: '升级' },
  );
}

function showUpgrade(info: UpgradeInfoEntity): void {
  const state = new UpgradeState(info, () => close());
  const close = dialogHost.show({
    view: <UpgradeDialog state={state} onClose={() => close()} />,
    closeOnMask: false,
    onClosed: AppUpgradeUtils.cancelProgressListener,
  });
}

const titles = { complete: '升级完成', failed: '升级失败' };

const UpgradeDialog = observer(
  ({ state: { outcome, progress }, onClose }: { state: UpgradeState; onClose: () => void }) => (
    <div className={styles.card}>
      <h2>{outcome ? titles[outcome] : '正在升级'}</h2>
      <div className={styles.body} data-outcome={outcome}>
        {outcome === 'complete' && (
          <>
            <DoneIcon />
            升级完成，应用即将退出并在安装完成后自动重启
          </>
        )}
        {outcome === 'failed' && (
          <>
            <FailedIcon />
            升级失败
          </>
        )}
        {!outcome && (progress ? <Bar progress={progress} /> : <Waiting />)}
      </div>
      {outcome !== 'complete' && (
        <div className={cards.buttons}>
          <button type="button" onClick={onClose}>
            {outcome ? '确定' : '关闭'}
          </button>
        </div>
      )}
    </div>
  ),
);

const Waiting = () => (
  <>
    <Spinner />
    准备下载...
  </>
);

const Bar = ({ progress }: { progress: UpgradeProgress }) => (
  <div className={styles.progress}>
    <div className={styles.bar} role="progressbar" aria-valuenow={Math.round(progress.share * 100)}>
      <div style={{ width: `${progress.share * 100}%` }} />
    </div>
    <span>{progress.progressText}</span>
    <span>{progress.sizeText}</span>
  </div>
);
