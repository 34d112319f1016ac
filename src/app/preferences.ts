import { defaultHomeSections, storedHomeSections } from './home-section-config';
import { oneOf, onOff, preference } from './preference';

/**
 * All that the user can set, and the orders that he has chosen; a new one is a line here. What the
 * app notes for itself (accounts, removed files, how far a list was read) stays where it is needed.
 */

/** What the carousel shows; the label itself is what is stored. */
export const carouselModes = ['智能推荐', '最近新增', '最近播放', '我的收藏'] as const;
export const carouselMode = oneOf('carousel_display_logic', '轮播显示逻辑', carouselModes);
export const homeSections = preference(
  'home_section_configs',
  '首页板块配置',
  defaultHomeSections,
  storedHomeSections,
);

/** Whether the home tab starts the saved scan tasks again when the app has started. */
export const { get: getAutoDetectMediaOnStartup, set: setAutoDetectMediaOnStartup } = onOff(
  'auto_detect_media_on_startup',
  '自动检测设置',
);

/** Whether the app opens the user's Emby server by itself when it has started. */
export const { get: getAutoEnterEmby, set: setAutoEnterEmby } = onOff(
  'auto_enter_emby_on_startup',
  '自动进入Emby设置',
);

/** How long scans wait after each request to the 115 drive, in milliseconds. */
export const { get: getPan115RequestIntervalMs, set: setPan115RequestIntervalMs } = oneOf(
  'pan115_request_interval_ms',
  '115请求间隔',
  [100, 200, 500, 800],
);

/** One order for all lists of videos. */
export const listOrder = oneOf('list_sort_order', '排序偏好', [
  'added_desc',
  'added_asc',
  'year_desc',
  'year_asc',
  'title_az',
  'title_za',
  'score_desc',
  'score_asc',
]);

/** One order for all lists of songs. */
export const musicListOrder = oneOf('music_list_sort_preference', '音乐排序偏好', [
  'added_desc',
  'added_asc',
  'title_az',
  'title_za',
  'artist_az',
  'artist_za',
  'album_az',
  'album_za',
]);

export const albumListOrder = oneOf('music_album_list_sort_preference', '专辑排序偏好', [
  'added_desc',
  'added_asc',
  'album_az',
  'album_za',
  'tracks_desc',
  'tracks_asc',
]);
export const artistListOrder = oneOf('music_artist_list_sort_preference', '歌手排序偏好', [
  'added_desc',
  'added_asc',
  'artist_az',
  'artist_za',
  'tracks_desc',
  'tracks_asc',
]);
