/*
 * Draws the bar with the logo, the library's status text and the icon buttons. As an observer it
 * redraws when the scan's text or busy state changes. Three buttons come from a table and push a
 * route; the last one asks the scan control for a refresh and its icon turns while a scan is busy.
 */
import { observer } from 'mobx-react-lite';
import { appRouter } from '../../app/navigator';
import { DeviceControlRoute, FavoriteRoute, SearchRoute } from '../../routes/routes';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import styles from './home-header.module.css';
import type { ScanControl } from './scan-control';

/**
 * `open` is a function, so a route is made at each click and not once when the module loads.
 * `icon` serves both as the React key and as the name of the picture file, so it must be unique.
 */
const buttons = [
  { label: '搜索', icon: 'ic_search', open: () => SearchRoute() },
  { label: '收藏', icon: 'ic_like', open: () => FavoriteRoute() },
  { label: '连接设备', icon: 'ic_device_binding', open: () => DeviceControlRoute() },
];

/** The figures of the library, and the way to search, favourites, devices and a new scan. */
export const HomeHeader = observer(
  ({ scan, isOverPicture = false }: { scan: ScanControl; isOverPicture?: boolean }) => (
    <header className={`${styles.header} ${isOverPicture ? styles.overPicture : ''}`}>
      <AssetPicture name="assets/images/home_logo.png" size={28} />
      <span className={styles.status}>{scan.headerText}</span>
      {buttons.map(({ label, icon, open }) => (
        <button
          key={icon}
          type="button"
          aria-label={label}
          onClick={() => void appRouter.push(open())}
        >
          <AssetPicture name={`assets/images/${icon}.png`} size={24} />
        </button>
      ))}
      <button type="button" aria-label="重新整理" onClick={() => scan.refresh()}>
        <AssetPicture
          name="assets/images/ic_loading.png"
          size={24}
          className={scan.isBusy ? styles.turning : undefined}
        />
      </button>
    </header>
  ),
);
