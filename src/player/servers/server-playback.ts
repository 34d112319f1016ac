import { ServerPlaybackStoppedEvent } from '../../app/events';
import { inTurn } from '../../base/in-turn';
import { flag, integer, orElse, record, text } from '../../base/json-readers';
import { errorText, maskSecrets } from '../../base/mask-secrets';
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import { logcatd, logcate } from '../../host/log';
import type { EmbyItem } from '../../media-servers/emby-item';
import { markPlayUrl } from '../../media-servers/emby-playback-helper';
import { isOwnAddress } from '../../media-servers/media-server-compat';
import type { PlaybackMediaSource } from '../../media-servers/playback-info';
import { millisecondsOf } from '../../media-servers/ticks';
import { type Callback, handlePlayerInfo } from '../library-callbacks';
import type { MediaMap } from '../media-map';
import type { PlayerServices } from '../player-services';
import { type ChapterPoint, findPoint } from './chapter-points';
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

interface Session {
  readonly source: PlaybackMediaSource;
  readonly playSessionId: string;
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
  /** A report that overtook the last one would have the server show an ended playback as going on. */
  const inOrder = inTurn();

  function targetOf(args: MediaMap): EmbyItem {
    const { episodeId } = asked(args);
    return episodes.find(({ Id }) => Id !== null && Id === episodeId) ?? episodes[0] ?? item;
  }

  function beginSession(itemId: string): Promise<Session> {
    const session = mediaServers.getPlaybackInfo(connection, itemId).then((info) => {
      const chosen = versions.get(itemId);
      const source = info.MediaSources.find(({ Id }) => Id === chosen) ?? info.MediaSources[0];
      if (!source) throw new Error('No media sources available');
      return { source, playSessionId: info.PlaySessionId };
    });
    sessions.set(itemId, session);
    session.catch(() => sessions.delete(itemId));
    return session;
  }

  async function getEmbyPlayUrl(args: MediaMap) {
    const target = targetOf(args);
    const itemId = target.Id ?? '';
    const { source } = await beginSession(itemId);
    const playUrl = markPlayUrl(source, connection, itemId);
    logcatd(`getEmbyPlayUrl: ${maskSecrets(playUrl)}`);
    const known = mediaServers.positions.get(connection, itemId);
    return {
      playUrl,
      playbackPositionMs: known ?? millisecondsOf(target.UserData?.PlaybackPositionTicks),
      AuthHeader: isOwnAddress(playUrl, connection)
        ? await mediaServers.authHeader(connection)
        : '',
      subtitles: serverSubtitles(source, connection, itemId),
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

  async function report(args: MediaMap) {
    const itemId = targetOf(args).Id ?? '';
    const { source, playSessionId } = await (sessions.get(itemId) ?? beginSession(itemId));
    const { isPaused, ...news } = told(args);
    return {
      ...news,
      ...{ itemId, mediaSourceId: source.Id, playSessionId },
      isPaused: isPaused ?? news.eventName === 'Pause',
    };
  }

  /** The position counts here at once, whatever becomes of the report. */
  async function stopEmbyPlay(args: MediaMap) {
    const { position, duration } = told(args);
    const itemId = targetOf(args).Id ?? '';
    const isWatched = duration !== null && position > duration * WATCHED;
    if (position > 0) mediaServers.positions.set(connection, itemId, isWatched ? 0 : position);
    try {
      await inOrder(async () => mediaServers.reportPlaybackStopped(connection, await report(args)));
    } finally {
      events.fire(new ServerPlaybackStoppedEvent());
    }
  }

  return {
    getEmbyPlayUrl: orNull('getEmbyPlayUrl', getEmbyPlayUrl),
    getEmbyIdList: () => episodes.map(({ Id }) => Id ?? ''),
    getEmbyNameList: () => episodes.map(({ Name }) => Name ?? ''),
    getEmbyIntroStart: pointOf('introStart'),
    getEmbyIntroEnd: pointOf('introEnd'),
    getEmbyCreditsStart: pointOf('creditsStart'),
    startEmbyPlay: orNull('startEmbyPlay', (args) =>
      inOrder(async () => mediaServers.reportPlaybackStart(connection, await report(args))),
    ),
    embyPlayProcess: orNull('embyPlayProcess', (args) =>
      inOrder(async () => mediaServers.reportPlaybackProgress(connection, await report(args))),
    ),
    stopEmbyPlay: orNull('stopEmbyPlay', stopEmbyPlay),
    onPlayerInfo: handlePlayerInfo,
  };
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
