import { GlobalRouteState } from '../app/global-route-state';
import { locator } from '../app/locator';
import { appRouter } from '../app/navigator';
import type { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { MusicNowPlayingRoute, SpectrumShowRoute, VuShowRoute } from '../routes/music-routes';
import { MusicPlaybackController } from './playback/music-playback-controller';

const MUSIC_TAB = 2;

/** These show the song themselves. */
const withoutMiniPlayer = [MusicNowPlayingRoute, VuShowRoute, SpectrumShowRoute].map(
  ({ routeName }) => routeName,
);

/** Whether the mini player belongs on the page of that name. */
export function isMusicRelatedRoute(name: string | null): boolean {
  if (!name || withoutMiniPlayer.includes(name)) return false;
  if (name === 'MainRoute') return GlobalRouteState.currentMainTabIndex === MUSIC_TAB;
  return name.toLowerCase().includes('music');
}

interface SongsToPlay {
  tracks: readonly ScraperMusicEntity[];
  startIndex: number;
  playlistName?: string | null;
}

export function playMusicAndOpenNowPlaying({ tracks, ...start }: SongsToPlay): void {
  if (!tracks[start.startIndex]) return;
  // The host hears of the song before the page is drawn.
  locator.get(MusicPlaybackController).startTracks(tracks, start);
  void openNowPlayingPage();
}

/** Answers when the page has been closed. */
export async function openNowPlayingPage(): Promise<void> {
  await appRouter.push(MusicNowPlayingRoute());
}
