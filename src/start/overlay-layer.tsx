import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';
import { GlobalRouteState } from '../app/global-route-state';
import { MusicOverlayState } from '../music/music-overlay-state';
import { isMusicRelatedRoute } from '../music/music-routes';
import { Guarded } from '../ui/guarded';

interface MiniPlayerProps {
  hidden: boolean;
  /** Distance from the bottom edge. */
  bottomOffset: number;
}

/** What lies over all pages. The music room puts its player here; without one there is nothing. */
export const OverlayLayer = observer(
  ({ miniPlayer: MiniPlayer }: { miniPlayer?: ComponentType<MiniPlayerProps> }) =>
    MiniPlayer ? (
      <Guarded fallback={null}>
        <MiniPlayer hidden={isMiniPlayerHidden()} bottomOffset={104} />
      </Guarded>
    ) : null,
);

export function isMiniPlayerHidden(): boolean {
  return (
    !isMusicRelatedRoute(GlobalRouteState.currentRouteName) ||
    MusicOverlayState.playlistDialogVisible
  );
}
