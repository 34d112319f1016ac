import { notImplemented } from '../src/host/call-link';
import type { Caller } from './channels';
import { pageAddress } from './player/media-source';
import { addressOf } from './player/playback';
import type { HostServer } from './service';

/**
 * The music player. It has no view: the sound comes from the page that asked for it
 * (`browser/music-player.ts`) and goes on while the app shows other things.
 */
export function serveMusic(server: HostServer): void {
  let player: Caller | null = null;

  server.handle('music_playback', async (method, args, caller) => {
    if (method === 'play') return play(args as { url: string; header?: string }, caller);
    if (!methods.has(method)) throw notImplemented(method);
    // A page that was closed or loaded anew took its music along, and never answers.
    const { page } = player && !player.gone.aborted ? player : caller;
    return server.layer.call('music', method, args, page).catch(() => null);
  });

  async function play(song: { url: string; header?: string }, caller: Caller): Promise<null> {
    const { page } = caller;
    const address = pageAddress(addressOf(song.url, song.header));
    if (player && player.page !== page) {
      // Nobody waits for it: it may be gone.
      server.layer.call('music', 'resetPlayer', null, player.page).catch(() => {});
    }
    player = caller;
    await server.layer.call('music', 'play', { ...song, address }, page);
    return null;
  }

  server.layer.handle('music', (method, args, { page }) => {
    if (method !== 'report') throw notImplemented(method);
    if (page === player?.page) server.emit('music_playback/events', args);
    return null;
  });
}

const methods = new Set([
  'getState',
  'resetPlayer',
  'pause',
  'resume',
  'stop',
  'seekTo',
  'setVuMeterEnabled',
]);
