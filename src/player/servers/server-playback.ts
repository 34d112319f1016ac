import { ServerPlaybackStoppedEvent } from '../../app/events';
import { inTime } from '../../base/in-time';
import { flag, integer, orElse, record, text } from '../../base/json-readers';
import { errorText, maskSecrets } from '../../base/mask-secrets';
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import { logcatd, logcate } from '../../host/log';
import type { EmbyItem, UserData } from '../../media-servers/emby-item';
import { markPlayUrl } from '../../media-servers/emby-playback-helper';
import { isOwnAddress } from '../../media-servers/media-server-compat';
import type { PlaybackMediaSource } from '../../media-servers/playback-info';
import { SourceError } from '../../sources/source-driver';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { type Callback, handlePlayerInfo } from '../library-callbacks';
import type { MediaMap } from '../media-map';
import type { PlayerServices } from '../player-services';
import { type ChapterPoint, findPoint } from './chapter-points';
import { type ReportKind, ReportLine } from './report-line';
import { serverSubtitles } from './server-subtitles';

/** What was started on the page of a film or series. */
export interface ServerTitle {
  readonly item: EmbyItem;
  /** Of the shown season; empty for a film or a single episode. */
  readonly episodes: readonly EmbyItem[];
  readonly connection: EmbyConnectionEntity;
  /** The chosen version's source by the id of its item; without one the first is played. */
  readonly versions: ReadonlyMap<string, string>;
}

/** Beyond this part of it, something begins anew. */
const WATCHED = 0.95;

/** The film does not wait longer to hear how far it was watched elsewhere; in milliseconds. */
const SOON = 3000;

interface Session {
  readonly source: PlaybackMediaSource;
  readonly playSessionId: string;
  /** What the server kept for the user when it began; null when it did not say so in time. */
  readonly before: UserData | null;
}

const asked = record({ itemId: orElse(text, ''), episodeId: orElse(text, '') });
/** Times are in milliseconds. */
const told = record({
  eventName: orElse(text, 'TimeUpdate'),
  position: orElse(integer, 0),
  duration: integer,
  volumeLevel: orElse(integer, 100),
  isPaused: flag,
  isMuted: orElse(flag, false),
});

/** What the host's player asks and tells while it plays something of a media server. */
export function serverCallbacks(
  { mediaServers, events }: Pick<PlayerServices, 'mediaServers' | 'events'>,
  { item, episodes, connection, versions }: ServerTitle,
): Readonly<Record<string, Callback>> {
  /** The last answer that gave an address: the server knows the playback by it. */
  const sessions = new Map<string, Promise<Session>>();
  const wholeItems = new Map<string, Promise<EmbyItem>>();
  const reports = new ReportLine();

  function targetOf(args: MediaMap): EmbyItem {
    const { episodeId } = asked(args);
    return episodes.find(({ Id }) => Id !== null && Id === episodeId) ?? episodes[0] ?? item;
  }

  function beginSession(target: EmbyItem): Promise<Session> {
    const itemId = target.Id ?? '';
    const session = askForSession(itemId);
    sessions.set(itemId, session);
    session.catch(() => sessions.delete(itemId));
    return session;
  }

  async function askForSession(itemId: string): Promise<Session> {
    const fresh = mediaServers.getUserData(connection, itemId).catch(() => null);
    const before = inTime(fresh, SOON, null);
    const { MediaSources, PlaySessionId } = await mediaServers.getPlaybackInfo(connection, itemId);
    const chosen = versions.get(itemId);
    const source = MediaSources.find(({ Id }) => Id === chosen) ?? MediaSources[0];
    if (!source) throw new SourceError('missing', '服务器没有可播放的文件');
    return { source, playSessionId: PlaySessionId, before: await before };
  }

  async function getEmbyPlayUrl(args: MediaMap) {
    const target = targetOf(args);
    const itemId = target.Id ?? '';
    const { source, before } = await beginSession(target);
    // The page may have read the item long ago.
    const position = mediaServers.positions.resume(connection, itemId, before, target.UserData);
    const place = mediaServers.placeOf(connection);
    const playUrl = markPlayUrl(source, place, itemId);
    logcatd(`getEmbyPlayUrl: ${maskSecrets(playUrl)}`);
    return {
      playUrl,
      playbackPositionMs: position,
      AuthHeader: isOwnAddress(playUrl, place) ? await mediaServers.authHeader(connection) : '',
      subtitles: serverSubtitles(source, place, itemId),
    };
  }

  /** Lists of episodes come without chapters. */
  async function chaptersOf(target: EmbyItem): Promise<EmbyItem> {
    const id = target.Id ?? '';
    if (target.Chapters || !id) return target;
    const whole = wholeItems.get(id) ?? mediaServers.getMedia(connection, id);
    wholeItems.set(id, whole);
    return whole.catch(() => target);
  }

  const pointOf = (point: ChapterPoint) => async (args: MediaMap) => {
    const own = findPoint(await chaptersOf(targetOf(args)), point);
    // Episodes of a season are made alike.
    return own || !episodes[0] ? own : findPoint(await chaptersOf(episodes[0]), point);
  };

  function sessionOf(target: EmbyItem): Promise<Session> {
    return sessions.get(target.Id ?? '') ?? beginSession(target);
  }

  async function report(args: MediaMap) {
    const target = targetOf(args);
    const itemId = target.Id ?? '';
    const { source, playSessionId } = await sessionOf(target);
    const { isPaused, ...news } = told(args);
    return {
      ...news,
      ...{ itemId, mediaSourceId: source.Id, playSessionId },
      isPaused: isPaused ?? news.eventName === 'Pause',
    };
  }

  const tellServer = (kind: ReportKind) => (args: MediaMap) =>
    reports.tell(kind, async (signal) => {
      const news = await report(args);
      if (kind === 'start') return mediaServers.reportPlaybackStart(connection, news, signal);
      if (kind === 'stop') return mediaServers.reportPlaybackStopped(connection, news, signal);
      return mediaServers.reportPlaybackProgress(connection, news, signal);
    });

  /** The position counts here at once, whatever becomes of the report. */
  async function stopEmbyPlay(args: MediaMap) {
    const { position, duration } = told(args);
    const itemId = targetOf(args).Id ?? '';
    const isWatched = duration !== null && position > duration * WATCHED;
    const { positions } = mediaServers;
    const settle = position > 0 && positions.stop(connection, itemId, isWatched ? 0 : position);
    try {
      await tellServer('stop')(args);
    } finally {
      events.fire(new ServerPlaybackStoppedEvent());
      if (settle) settle(await mediaServers.getUserData(connection, itemId));
    }
  }

  return {
    getEmbyPlayUrl: orNull('getEmbyPlayUrl', (args) => getEmbyPlayUrl(args).catch(tellUser)),
    getEmbyIdList: () => episodes.map(({ Id }) => Id ?? ''),
    getEmbyNameList: () => episodes.map(({ Name }) => Name ?? ''),
    getEmbyIntroStart: pointOf('introStart'),
    getEmbyIntroEnd: pointOf('introEnd'),
    getEmbyCreditsStart: pointOf('creditsStart'),
    startEmbyPlay: orNull('startEmbyPlay', tellServer('start')),
    embyPlayProcess: orNull('embyPlayProcess', tellServer('progress')),
    stopEmbyPlay: orNull('stopEmbyPlay', stopEmbyPlay),
    onPlayerInfo: handlePlayerInfo,
  };
}

/** Why there is nothing to play. */
function tellUser(error: unknown): never {
  dialogHost.showToast(errorText(error), 'warning');
  throw error;
}

/** The player goes on whatever the server says; the log hears of it. */
function orNull(name: string, run: (args: MediaMap) => Promise<unknown>): Callback {
  return async (args) => {
    try {
      return (await run(args)) ?? null;
    } catch (error) {
      logcate(`${name} error: ${errorText(error)}`);
      return null;
    }
  };
}

/** What the host is told of it. */
export function serverPlaybackMap({ item, episodes }: ServerTitle, index: number) {
  const episode = episodes[index];
  return {
    itemId: item.Id ?? '',
    episodeId: episode?.Id ?? '',
    name: (episode ?? item).Name ?? '',
    type: /\.(strm|STRM)$/.test(item.Path ?? '') ? 'strm' : '',
  };
}
