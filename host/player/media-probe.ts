import type { ZelMediaDetailInfo } from '../../src/database/zel-media-detail-info';
import { notImplemented } from '../../src/host/call-link';
import type { HostServer } from '../service';
import { describeVideo } from './describe-video';
import { readTracks } from './media-info';
import { type MediaSource, openMedia } from './media-source';
import { probeMusic } from './music-probe';

/** Opens films and songs and says what is in them; both answers are one JSON text. */
export function serveMediaProbe(server: HostServer): void {
  server.handle('velmora_player', async (method, args) => {
    if (method !== 'parseMedia' && method !== 'parseMusicInfo') throw notImplemented(method);
    const { playUrl } = args as { playUrl: string };
    const source = await openMedia({ url: playUrl }, server.folders);
    try {
      return JSON.stringify(await (method === 'parseMedia' ? probeVideo : probeMusic)(source));
    } finally {
      await source.close();
    }
  });
}

export async function probeVideo(source: MediaSource): Promise<ZelMediaDetailInfo> {
  return describeVideo(await readTracks(source));
}
