import { observer } from 'mobx-react-lite';
import { lazy, Suspense } from 'react';
import { GlobalRouteState } from '../app/global-route-state';
import { MusicOverlayState } from '../music/music-overlay-state';
import { isMusicRelatedRoute } from '../music/music-playback-helper';
import { Guarded } from '../ui/guarded';

/** Whoever plays no music never loads it. */
const MiniPlayer = lazy(async () => {
  const { GlobalMusicMiniPlayer } = await import('../music/mini-player/global-music-mini-player');
  return { default: GlobalMusicMiniPlayer };
});

/** What lies over all pages: the mini player, once the user has come to the music. */
export const OverlayLayer = observer(() =>
  isMusicRelatedRoute(GlobalRouteState.currentRouteName) ? (
    <Guarded fallback={null}>
      <Suspense fallback={null}>
        <MiniPlayer hidden={MusicOverlayState.playlistDialogVisible} bottomOffset={104} />
      </Suspense>
    </Guarded>
  ) : null,
);
