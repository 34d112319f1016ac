import type { ZelMediaDetailInfo } from '../../src/database/library/zel-media-detail-info';
import { notImplemented } from '../../src/host/call-link';
import { HostError } from '../../src/host/host';
import type { HostServer } from '../service';
import { refusalReason, silenceReason } from './decoders';
import { mediaTag } from './describe-video';
import { type MediaAddress, pageAddress } from './media-source';
import { driveAgents, libraryPlayback, type Playback, plainPlayback } from './playback';
import type { Probes } from './probes';

/** What the view in the page tells: times are in milliseconds. */
interface ViewReport {
  id: number;
  position: number;
  duration: number;
}

interface Running {
  readonly id: number;
  /** The app's page that started it, where the player is drawn and whose answers count. */
  readonly page: string;
  readonly playback: Playback;
  /** Aborted when something else plays. */
  readonly end: AbortController;
  /** What is in the file, or why that cannot be told. */
  info: Promise<ZelMediaDetailInfo | HostError>;
}

/**
 * The video player. It covers the app's page with a view of its own (`browser/player/`), which plays
 * what the browser can decode, and asks the app for what it needs while the page lies below.
 */
export function servePlayer(server: HostServer, probes: Probes): void {
  let running: Running | null = null;
  let lastId = 0;
  const agents = driveAgents(server.settings);

  server.handle('velmora_player', (method, args, { page }) => {
    if (method === 'play') start(plainPlayback(args as { url: string }), page);
    else if (method === 'playScraperMedia') {
      const ask = (question: string, about: unknown) =>
        server.call('velmora_player', question, about, page);
      start(libraryPlayback(args as Record<string, unknown>, ask, agents), page);
    } else throw notImplemented(method);
    return null;
  });

  server.layer.handle('player', async (method, args) => {
    const { id, position, duration } = args as ViewReport;
    // A view that a newer playback has replaced has nothing more to say.
    if (!running || id !== running.id) return null;
    if (method === 'position') running.playback.save(position, duration);
    else if (method === 'ended') await goOn(running);
    else if (method === 'explain') return refusalReason(await running.info);
    else throw notImplemented(method);
    return null;
  });

  function start(playback: Playback, page: string): void {
    running?.end.abort();
    const unknown = Promise.resolve(new HostError('unknown'));
    const playing: Running = {
      id: ++lastId,
      page,
      playback,
      end: new AbortController(),
      info: unknown,
    };
    running = playing;
    show(playing).catch((error) => tell(playing, 'say', { text: `播放失败：${error.message}` }));
  }

  async function goOn(ended: Running): Promise<void> {
    const next = await ended.playback.next();
    if (next && running === ended) start(next, ended.page);
  }

  async function show(playing: Running): Promise<void> {
    const { id, page, playback } = playing;
    const { title, subtitle } = playback;
    // Both are under way already; their failures are met below, after the view has opened.
    const known = Promise.all([playback.address, playback.position]);
    known.catch(() => {});
    await server.layer.call('player', 'open', { id, title, subtitle }, page);
    const [address, position] = await known;
    if (!address) return tell(playing, 'say', { text: '没有可播放的地址' });
    playing.info = probe(address, playing.end.signal);
    const film = { id, address: pageAddress(address), position };
    await server.layer.call('player', 'load', film, page);
    await describe(playing);
  }

  /** What is in the file goes to the app, and what will be missing to the user. */
  async function describe(playing: Running): Promise<void> {
    const { playback, info } = playing;
    const found = await info;
    if (found instanceof HostError) return;
    if (playback.path) server.emit('parse_media_info', `${playback.path}|${mediaTag(found)}`);
    const text = silenceReason(found);
    if (text) await tell(playing, 'say', { text });
  }

  /** The browser meets the same trouble, and the user is told when it says so. */
  async function probe(address: MediaAddress, signal: AbortSignal) {
    return probes.video(address, signal).catch((error) => {
      return error instanceof HostError ? error : new HostError('error', String(error));
    });
  }

  async function tell({ id, page }: Running, method: string, args: object): Promise<void> {
    await server.layer.call('player', method, { id, ...args }, page).catch(() => {});
  }
}
