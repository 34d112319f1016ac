import type { EmbyItem } from '../media-servers/emby-item';

/** How far it was watched, from 0 to 1; 0 as long as the server does not know how long it is. */
export function watchedShare({ UserData, RunTimeTicks }: EmbyItem): number {
  if (!RunTimeTicks || RunTimeTicks < 1) return 0;
  return Math.min(1, Math.max(0, (UserData?.PlaybackPositionTicks ?? 0) / RunTimeTicks));
}
