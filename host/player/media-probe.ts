import { notImplemented } from '../../src/host/call-link';
import type { HostServer } from '../service';
import type { Probes } from './probes';

/** Opens films and songs and says what is in them; both answers are one JSON text. */
export function serveMediaProbe(server: HostServer, probes: Probes): void {
  server.handle('velmora_player', async (method, args, { gone }) => {
    const { playUrl: url } = (args ?? {}) as { playUrl: string };
    if (method === 'parseMedia') return JSON.stringify(await probes.video({ url }, gone));
    if (method === 'parseMusicInfo') return JSON.stringify(await probes.music({ url }, gone));
    throw notImplemented(method);
  });
}
