/*
 * Defines the tiles and menu groups of the user's own tab as plain data, each entry with a label,
 * an icon and what a tap runs. Most entries go through one helper that pushes a route; the others
 * share the app, open the guide or check for updates. The tiles need no state and are a constant,
 * whereas the menu is a function because two of its entries use MineState.
 */
import { appRouter } from '../../app/navigator';
import type { Route } from '../../app/route';
import {
  AboutUsRoute,
  DownloadManagementRoute,
  GeneralSettingRoute,
  MediaDataShowRoute,
  MineWelfareRoute,
  MusicDataShowRoute,
  PlayerSettingRoute,
  PreferenceSettingRoute,
  QZLogManagementRoute,
  SubtitleAudioSettingRoute,
  UserCollectionListRoute,
  WatchModeSettingRoute,
  WebRoute,
} from '../../routes/routes';
import { checkForUpdates } from '../upgrade/upgrade-dialog';
import type { MineState } from './mine-state';

interface MenuItem {
  readonly label: string;
  /** The asset without its folder and ending. */
  readonly icon: string;
  /**
   * Returns nothing, so entries that start something asynchronous drop the promise with void and
   * have to deal with failures themselves.
   */
  readonly run: () => void;
}

/**
 * Takes a finished route and returns the function that pushes it, so nothing opens while the lists
 * are built. A tile's route is made once on import, and the same object is pushed on every tap.
 */
const to = (route: Route) => () => void appRouter.push(route);

/** The large tiles below the profile. */
export const mineTiles: readonly MenuItem[] = [
  { label: '影视数据', icon: 'image_movie', run: to(MediaDataShowRoute()) },
  { label: '音乐数据', icon: 'image_music', run: to(MusicDataShowRoute()) },
  { label: '我的合集', icon: 'image_folder', run: to(UserCollectionListRoute()) },
  { label: '维莫拉福利', icon: 'image_gift', run: to(MineWelfareRoute()) },
];

interface MenuGroup {
  readonly title: string;
  readonly items: readonly MenuItem[];
}

export function mineMenu(state: MineState): readonly MenuGroup[] {
  // The address is read on the tap and not when the menu is built. With the helper above, the
  // route would keep whatever guideAddress held at that earlier moment, even if it changed
  // afterwards.
  const openGuide = () =>
    void appRouter.push(WebRoute({ title: '新手必看', url: state.guideAddress }));
  return [
    {
      title: '系统设置',
      items: [
        { label: '播放设置', icon: 'ic_playback_settings', run: to(PlayerSettingRoute()) },
        {
          label: '字幕和音轨',
          icon: 'ic_subtitles_and_audio_tracks',
          run: to(SubtitleAudioSettingRoute()),
        },
        { label: '通用设置', icon: 'ic_general_settings', run: to(GeneralSettingRoute()) },
        { label: '偏好设置', icon: 'ic_preferences', run: to(PreferenceSettingRoute()) },
      ],
    },
    {
      title: 'TV端设置',
      items: [{ label: '观看模式', icon: 'ic_mode', run: to(WatchModeSettingRoute()) }],
    },
    {
      title: '更多',
      items: [
        { label: '我的下载', icon: 'ic_download', run: to(DownloadManagementRoute()) },
        { label: '分享推荐', icon: 'ic_share', run: () => void state.shareApp() },
        { label: '使用教程', icon: 'ic_guide', run: openGuide },
        { label: '检查更新', icon: 'ic_update', run: () => void checkForUpdates() },
        { label: '日志反馈', icon: 'ic_log', run: to(QZLogManagementRoute()) },
        { label: '关于我们', icon: 'ic_about_us', run: to(AboutUsRoute()) },
      ],
    },
  ];
}
