import { GlobalRouteState } from '../app/global-route-state';

export const MUSIC_TAB = 2;

const withoutMiniPlayer = ['music_now_playing', 'vu_show', 'spectrum_show'];

/** Whether the mini player belongs on the page of that name. */
export function isMusicRelatedRoute(name: string | null): boolean {
  if (!name || withoutMiniPlayer.includes(name)) return false;
  if (name === 'MainRoute') return GlobalRouteState.currentMainTabIndex === MUSIC_TAB;
  return name.toLowerCase().includes('music');
}
