import CastIcon from '~icons/ic/round-cast';
import { appRouter } from '../app/navigator';
import { definePage } from '../app/page';
import { DeviceControlRoute } from '../routes/routes';
import { EmptyNote } from '../ui/empty-note';
import { PageHeader } from '../ui/page-header';
import styles from '../ui/settings/setting-page.module.css';

export const DeviceControlPage = definePage(DeviceControlRoute, {
  createState: () => null,
  view: () => (
    <div className={styles.page}>
      <PageHeader title="连接播放器" onBack={() => appRouter.pop()} />
      <EmptyNote icon={<CastIcon />}>当前版本暂不支持控制播放器盒子。</EmptyNote>
    </div>
  ),
});
