import { setTimeout as sleep } from 'node:timers/promises';
import type { ZelMediaDetailInfo } from '../../src/database/library/zel-media-detail-info';
import { notImplemented } from '../../src/host/call-link';
import { HostError } from '../../src/host/host';
import type { HostServer } from '../service';
import type { Shares } from '../shares/shares';
import { silenceReason } from './decoders';
import { mediaTag } from './describe-video';
import { FilmControls } from './film-controls';
import { driveAgents, type LibraryTools, libraryPlayback } from './library-playback';
import { librarySubtitles } from './library-subtitles';
import { LostFilm } from './lost-film';
import { findProblem, type MediaAddress, type ProbedHost, pageAddress } from './media-source';
import { sentenceOf } from './menus';
import { phoneSubtitles } from './phone-subtitles';
import { type FilmState, type Playback, plainPlayback } from './playback';
import type { PlayerSettings } from './player-settings';
import type { Probes } from './probes';
import { type ServerFilm, serverPlayback } from './server-playback';
import { fetchSubtitle } from './subtitle-file';

/** What the view in the page tells: times are in milliseconds. */
interface ViewReport {
  id: number;
  position: number;
  duration: number;
  state: FilmState;
  /** Of the button whose menu is wanted. */
  name: string;
  /** Of a choice in the open menu. */
  index: number;
  /** The browser was reading the film when it broke off. */
  isCut: boolean;
}

interface Running {
  readonly id: number;
  /** The app's page that started it, where the player is drawn and whose answers count. */
  readonly page: string;
  readonly playback: Playback;
  readonly controls: FilmControls;
  readonly lost: LostFilm;
  /** Aborted when something else plays, or the player was left. */
  readonly end: AbortController;
  /** What is in the file, or why that cannot be told. */
  info: Promise<ZelMediaDetailInfo | HostError>;
  /** Where it stood when the view last said so; null before it has begun, and when it was left. */
  last: Pick<ViewReport, 'position' | 'duration'> | null;
}

/** So long the player tries by itself to read a film again; in milliseconds. */
const PATIENCE = 20_000;

/** So long the view waits for the app's first answers, in milliseconds. */
const HEAD_START = 40;

interface PlayerServices {
  readonly probes: Probes;
  readonly settings: PlayerSettings;
  readonly shares: Pick<Shares, 'find'>;
  /** Whether the phone is on a network that costs money. */
  isMetered(): boolean;
  /** In place of `PATIENCE`. */
  readonly patience?: number;
}

/**
 * The video player. It covers the app's page with a view of its own (`browser/player/`), which plays
 * what the browser can decode, and asks the app for what it needs while the page lies below.
 */
export function servePlayer(server: HostServer & ProbedHost, services: PlayerServices): void {
  const { probes, settings, shares, isMetered, patience = PATIENCE } = services;
  let running: Running | null = null;
  let lastId = 0;
  const library: LibraryTools = {
    agents: driveAgents(server.settings),
    subtitles: (media, ask, addressOf) => {
      const isSeries = media.mediaType === 'tv';
      const looksFurther = settings.get(
        isSeries ? 'isAutoDownloadOnlineSubtitleTv' : 'isAutoDownloadOnlineSubtitle',
      );
      return librarySubtitles(media, ask, { looksFurther, folders: server.folders, addressOf });
    },
  };

  server.handle('velmora_player', (method, args, { page }) => {
    const ask = (question: string, about: unknown) =>
      server.call('velmora_player', question, about, page);
    if (method === 'play') {
      const film = args as { url: string };
      const { beside, own } = phoneSubtitles(server.folders, film.url);
      const subtitles = film.url.startsWith('/') ? { own, places: [beside] } : undefined;
      start({ ...plainPlayback(film), subtitles }, page);
    } else if (method === 'playScraperMedia') {
      start(libraryPlayback(args as Record<string, unknown>, ask, library), page);
    } else if (method === 'playEmby') start(serverPlayback(args as ServerFilm, ask), page);
    else throw notImplemented(method);
    return null;
  });

  server.handle('host.app', (method, args, { page }) => {
    if (method !== 'say') throw notImplemented(method);
    const { text } = args as { text: string };
    if (running?.page === page && !running.end.signal.aborted) {
      running.lost.reason = text;
      void tell(running, 'say', { text });
    }
    return null;
  });

  server.layer.handle('player', (method, args) => {
    const report = args as ViewReport;
    // A view that a newer playback has replaced has nothing more to say.
    if (!running || report.id !== running.id) return null;
    return hear(running, method, report);
  });

  async function hear(playing: Running, method: string, report: ViewReport): Promise<unknown> {
    const { playback, controls, lost, info } = playing;
    const { position, duration, name, index } = report;
    if (method === 'position') {
      if (playing.last) playing.last = { position, duration };
      playback.save(position, duration);
    } else if (method === 'changed') change(playing, report.state, { position, duration });
    else if (method === 'began') await controls.begin(duration, info);
    else if (method === 'ended') await goOn(playing);
    else if (method === 'failed') await lost.meetFailure(report);
    else if (method === 'retry') await lost.recover();
    else if (method === 'closed') playing.end.abort();
    else if (method === 'menu') return controls.open(name, { position, duration });
    else if (method === 'choose')
      return controls.choose(index).catch((error) => fail(playing, error));
    else if (method === 'back') return controls.back();
    else throw notImplemented(method);
    return null;
  }

  /** The menu closes, and the film goes on as it was. */
  async function fail(playing: Running, error: unknown): Promise<null> {
    await tell(playing, 'say', { text: sentenceOf(error) });
    return null;
  }

  function change(playing: Running, state: FilmState, at: NonNullable<Running['last']>): void {
    playing.last = state === 'left' ? null : at;
    playing.playback.changed?.(state, at.position, at.duration);
  }

  function start(playback: Playback, page: string): void {
    running?.end.abort();
    if (running?.last) change(running, 'left', running.last);
    const id = ++lastId;
    const controls = new FilmControls(
      {
        playback,
        tell: (method, args) => tell({ id, page }, method, args),
        start: (next) => start(next, page),
        readSubtitle: (address) => fetchSubtitle(address, server),
      },
      settings,
      isMetered,
    );
    const info = Promise.resolve(new HostError('unknown'));
    const end = new AbortController();
    const lost = new LostFilm({
      ...{ controls, signal: end.signal, patience },
      hasBegun: () => playing.last !== null,
      findProblem: (address) => findProblem(address, { folders: server.folders, shares }),
      look: (address) => lookAgain(playing, address),
      load: (address) => load(playing, address),
      tell: (method, args) => tell({ id, page }, method, args),
    });
    const playing: Running = { id, page, playback, controls, lost, end, info, last: null };
    running = playing;
    show(playing).catch((error) => lost.refuse(error));
  }

  async function goOn(ended: Running): Promise<void> {
    const next = await ended.playback.next();
    if (next && running === ended) start(next, ended.page);
  }

  async function show(playing: Running): Promise<void> {
    const { id, page, playback, controls } = playing;
    const { title, subtitle } = playback;
    // Both are under way already; their failures are met below, after the view has opened.
    const known = Promise.all([controls.address(), playback.position]);
    known.catch(() => {});
    // A phone's player has a thread of its own. This one is drawn by the page, which answers first.
    await Promise.race([Promise.allSettled([known]), sleep(HEAD_START)]);
    if (running !== playing) return;
    await server.layer.call('player', 'open', { id, title, subtitle }, page);
    const [address] = await known;
    if (!address) throw new HostError('no address');
    await load(playing, address);
  }

  /** What has begun goes on where it stands. */
  async function load(playing: Running, address: MediaAddress): Promise<void> {
    const { playback, controls, end, last } = playing;
    const position = last?.position ?? (await playback.position);
    const film = { address: pageAddress(address), position };
    if (last) return tell(playing, 'load', film);
    if (!(await controls.mayBegin(address))) return tell(playing, 'leave', {});
    playing.info = probe(address, end.signal);
    await tell(playing, 'load', film);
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

  /** What was looked for while the server was away is looked for once more. */
  async function lookAgain({ info, end }: Running, address: MediaAddress) {
    const found = await info;
    const wasAway = found instanceof HostError && /^(unreachable|failing)$/.test(found.code);
    return wasAway ? probe(address, end.signal) : found;
  }

  /** The browser meets the same trouble, and the user is told when it says so. */
  async function probe(address: MediaAddress, signal: AbortSignal) {
    return probes.video(address, signal).catch((error) => {
      return error instanceof HostError ? error : new HostError('error', String(error));
    });
  }

  async function tell(
    { id, page }: Pick<Running, 'id' | 'page'>,
    method: string,
    args: object,
  ): Promise<void> {
    await server.layer.call('player', method, { id, ...args }, page).catch(() => {});
  }
}
