/*
 * Draws the row of tab buttons and passes what the pointer does on to the shared NavBarState. That
 * object decides when the bar hides and when it counts as dragged; observer renders again once
 * either changes. A click only reports its index through onSelect, and the new choice comes back
 * as a prop.
 */
import { observer } from 'mobx-react-lite';
import { AssetPicture } from '../ui/pictures/asset-picture';
import styles from './nav-bar.module.css';
import type { NavBarState } from './nav-bar-state';

/**
 * The position here is the tab index, which MainScreenState accepts from 0 to 4. Labels also serve
 * as React keys, so they must differ.
 */
const tabs = [
  { label: '首页', icon: 'icon_home_unfocus', chosen: 'icon_home' },
  { label: '影视库', icon: 'icon_video_unfocus', chosen: 'icon_video' },
  { label: '音乐', icon: 'icon_music_normal', chosen: 'icon_music_pressed' },
  { label: '文件夹', icon: 'icon_upload_unfocus', chosen: 'icon_upload' },
  { label: '我的', icon: 'icon_profile_unfocus', chosen: 'icon_profile' },
];

interface NavBarProps {
  state: NavBarState;
  /**
   * Moves the pill by whole widths of its own: tab 2 gives translateX(200%).
   */
  selectedTab: number;
  onSelect: (index: number) => void;
}

/** The glass bar at the bottom, with a pill behind the chosen tab. */
export const NavBar = observer(({ state, selectedTab, onSelect }: NavBarProps) => (
  <nav
    className={styles.bar}
    data-hidden={!state.visible || undefined}
    data-still={state.dragging || undefined}
    onPointerDown={(event) => state.press(event)}
    onPointerMove={(event) => state.move(event)}
    onPointerUp={() => state.release()}
    onPointerCancel={() => state.release()}
  >
    <span className={styles.pill} style={{ transform: `translateX(${selectedTab * 100}%)` }} />
    {tabs.map(({ label, icon, chosen }, index) => (
      <button
        key={label}
        type="button"
        className={styles.tab}
        aria-current={index === selectedTab ? 'page' : undefined}
        onClick={() => onSelect(index)}
      >
        <AssetPicture
          name={`assets/images/${index === selectedTab ? chosen : icon}.png`}
          size={24}
        />
        <span>{label}</span>
      </button>
    ))}
  </nav>
));
