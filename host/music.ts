import { notImplemented } from '../src/host/call-link';
import { pageAddress } from './player/media-source';
import { addressOf } from './player/playback';
import type { HostServer } from './service';

/**
 * The music player. It has no view: the sound comes from the page that asked for it
 * (`browser/music-player.ts`) and goes on while the app shows other things.
 */
export function serveMusic(server: HostServer): void {
  let player: string | undefined;

  server.handle('music_playback', async (method, args, { page }) => {
    if (method === 'play') return play(args as { url: string; header?: string }, page);
    if (!methods.has(method)) throw notImplemented(method);
    // A page that is gone took its music along.
    return server.layer.call('music', method, args, player ?? page).catch(() => null);
  });

  async function play(song: { url: string; header?: string }, page: string): Promise<null> {
    if (player !== undefined && player !== page) {
      await server.layer.call('music', 'resetPlayer', null, player).catch(() => {});
    }
    player = page;
    const address = pageAddress(addressOf(song.url, song.header));
    await server.layer.call('music', 'play', { ...song, address }, page);
    return null;
  }

  server.layer.handle('music', (method, args, { page }) => {
    if (method !== 'report') throw notImplemented(method);
    if (page === player) server.emit('music_playback/events', args);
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
