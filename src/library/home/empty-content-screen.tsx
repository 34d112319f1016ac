import { appRouter } from '../../app/navigator';
import { AddDeviceRoute, DeviceControlRoute } from '../../routes/routes';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import styles from './empty-content-screen.module.css';

/** Stands in the home tab's place while the library is empty: two ways to begin. */
export const EmptyContentScreen = (_: { title: string }) => (
  <div className={styles.screen}>
    <div className={styles.column}>
      <div className={styles.poster}>
        <AssetPicture name="assets/images/empty_content.png" cover />
      </div>
      <h1>欢迎使用维莫拉播放器！</h1>
      <p className={styles.text}>
        {'添加影视资源，打造专属家庭影音库\n随时随地观看内容，或连接播放器畅享大屏体验'}
      </p>
      <button
        type="button"
        className={styles.primary}
        onClick={() => void appRouter.push(AddDeviceRoute({ contentType: 'video' }))}
      >
        添加资源
      </button>
      <button
        type="button"
        className={styles.secondary}
        onClick={() => void appRouter.push(DeviceControlRoute())}
      >
        连接播放器
      </button>
      <p className={styles.note}>注：选择连接播放器则移动端App可作为虚拟遥控器使用</p>
    </div>
  </div>
);
