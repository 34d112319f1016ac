import { token } from '../app/locator';
import { downloadSources } from './download-source';
import { hostQueries } from './host-queries';
import { mediaProbe } from './media-probe';
import { playAddresses } from './play-address';
import { playbackStarts } from './playback';
import type { PlayerServices } from './player-services';

/**
 * The app's only way to the host's video player: starts it, answers its questions while it covers
 * the app, and has files probed. It depends on no page.
 */
export function createVelmoraPlayer(services: PlayerServices) {
  const addresses = playAddresses(services);
  return {
    ...playbackStarts(services, addresses),
    ...mediaProbe(services, addresses),
    ...hostQueries(services),
    ...downloadSources(services),
    getMusicPlayUrl: addresses.getMusicPlayUrl,
    getMusicHeaders: addresses.getMusicHeaders,
  };
}

export type VelmoraPlayer = ReturnType<typeof createVelmoraPlayer>;
export const VelmoraPlayer = token<VelmoraPlayer>('VelmoraPlayer');
