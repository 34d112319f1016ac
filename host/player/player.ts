import type { ZelMediaDetailInfo } from '../../src/database/zel-media-detail-info';
import { notImplemented } from '../../src/host/call-link';
import type { HostServer } from '../service';
import { refusalReason, silenceReason } from './decoders';
import { mediaTag } from './describe-video';
import { probeVideo } from './media-probe';
import { type MediaAddress, openMedia, pageAddress } from './media-source';
import { libraryPlayback, type Playback, plainPlayback } from './playback';

/** What the view in the page tells: times are in milliseconds. */
interface ViewReport {
  id: number;
  position: number;
  duration: number;
}

interface Running {
  readonly id: number;
  readonly playback: Playback;
  info: Promise<ZelMediaDetailInfo | null>;
}

/**
 * The video player. It covers the app's page with a view of its own (`browser/player/`), which plays
 * what the browser can decode, and asks the app for what it needs while the page lies below.
 */
export function servePlayer(server: HostServer): void {
  let running: Running | null = null;
  let lastId = 0;

  server.handle('velmora_player', (method, args) => {
    if (method === 'play') start(plainPlayback(args as { url: string }));
    else if (method === 'playScraperMedia') {
      const ask = (question: string, about: unknown) =>
        server.call('velmora_player', question, about);
      start(libraryPlayback(args as Record<string, unknown>, ask));
    } else throw notImplemented(method);
    return null;
  });

  server.layer.handle('player', async (method, args) => {
    const { id, position, duration } = args as ViewReport;
    // A view that a newer playback has replaced has nothing more to say.
    if (!running || id !== running.id) return null;
    if (method === 'position') running.playback.save(position, duration);
    else if (method === 'explain') return refusalReason(await running.info);
    else throw notImplemented(method);
    return null;
  });

  function start(playback: Playback): void {
    const id = ++lastId;
    running = { id, playback, info: Promise.resolve(null) };
    show(running).catch((error) => tell(id, 'say', { text: `播放失败：${error.message}` }));
  }

  async function show(playing: Running): Promise<void> {
    const { id, playback } = playing;
    const { title, subtitle } = playback;
    // Both are under way already; their failures are met below, after the view has opened.
    const known = Promise.all([playback.address, playback.position]);
    known.catch(() => {});
    await server.layer.call('player', 'open', { id, title, subtitle });
    const [address, position] = await known;
    if (!address) return tell(id, 'say', { text: '没有可播放的地址' });
    playing.info = probe(address);
    await server.layer.call('player', 'load', { id, address: pageAddress(address), position });
    await describe(playing);
  }

  /** What is in the file goes to the app, and what will be missing to the user. */
  async function describe({ id, playback, info }: Running): Promise<void> {
    const found = await info;
    if (!found) return;
    if (playback.path) server.emit('parse_media_info', `${playback.path}|${mediaTag(found)}`);
    const text = silenceReason(found);
    if (text) await tell(id, 'say', { text });
  }

  async function probe(address: MediaAddress): Promise<ZelMediaDetailInfo | null> {
    try {
      const source = await openMedia(address, server.folders);
      return await probeVideo(source).finally(source.close);
    } catch {
      // The browser meets the same trouble and says so.
      return null;
    }
  }

  async function tell(id: number, method: string, args: object): Promise<void> {
    await server.layer.call('player', method, { id, ...args }).catch(() => {});
  }
}
