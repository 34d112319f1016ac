import type { EmbyItem } from '../media-servers/emby-item';

/** How far it was watched, from 0 to 1. */
export function watchedShare({ UserData, RunTimeTicks }: EmbyItem): number {
  const ratio = (UserData?.PlaybackPositionTicks ?? 0) / (RunTimeTicks || 1);
  return Math.min(1, Math.max(0, ratio));
}
