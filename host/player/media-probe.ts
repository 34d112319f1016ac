import { notImplemented } from '../../src/host/call-link';
import type { HostServer } from '../service';
import { addressOf } from './playback';
import type { Probes } from './probes';

/** Opens films and songs and says what is in them; both answers are one JSON text. */
export function serveMediaProbe(server: HostServer, probes: Probes): void {
  server.handle('velmora_player', async (method, args, { gone }) => {
    const { playUrl, header } = (args ?? {}) as { playUrl: string; header?: string };
    const address = () => addressOf(playUrl, header);
    if (method === 'parseMedia') return JSON.stringify(await probes.video(address(), gone));
    if (method === 'parseMusicInfo') return JSON.stringify(await probes.music(address(), gone));
    throw notImplemented(method);
  });
}
