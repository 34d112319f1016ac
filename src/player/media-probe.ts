import { integer, type RecordOf, record, text } from '../base/json-readers';
import { errorText } from '../base/mask-secrets';
import { readOldText } from '../base/old-text';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { ZelMediaDetailInfo } from '../database/library/zel-media-detail-info';
import type { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { logcatd, logcate } from '../host/log';
import { readSongNames } from '../recognition/song-names';
import type { AskOptions } from '../sources/source-driver';
import { episodeMap, type MediaMap } from './media-map';
import { musicMap, type PlayAddresses } from './play-address';
import { isHostAnswer, type PlayerServices, playerChannel } from './player-services';

/** What the host's probe tells of a music file. `rawInform` goes back to the host as it came. */
export const ZelMusicDetailInfo = record({
  title: text,
  artist: text,
  album: text,
  duration: integer,
  rawInform: text,
});
export type ZelMusicDetailInfo = RecordOf<typeof ZelMusicDetailInfo>;

/** Has the host open files and say what is in them. */
export function mediaProbe(services: PlayerServices, addresses: PlayAddresses) {
  const channel = playerChannel(services);
  const { repository } = services;

  /**
   * Probes a video, or one episode's file of a series row, and keeps the answer for the row. Fails
   * with the reason when there is no answer.
   */
  async function parseMedia(
    row: ScraperMediaEntity,
    { thirdPartId }: { thirdPartId?: string | null } = {},
  ): Promise<ZelMediaDetailInfo> {
    const map = thirdPartId ? episodeMap(row, thirdPartId) : ScraperMediaEntity.toMap(row);
    const answer = await ask().catch((error) => {
      if (!isHostAnswer(error)) throw error;
      throw new Error(`Failed to parse media: ${error.message}`);
    });
    if (typeof answer !== 'string') throw new Error('Invalid response type from native');
    repository.saveZelMediaDetailInfo(row.path, answer).catch((error) => {
      logcate(`saveZelMediaDetailInfo: ${errorText(error)}`);
    });
    return ZelMediaDetailInfo(JSON.parse(answer));

    async function ask(): Promise<unknown> {
      const playUrl = await addresses.findAddress(map);
      if (!playUrl) throw new Error('Failed to parse media, _getPlayUrl is null !!!');
      return channel.invoke('parseMedia', await question(map, playUrl));
    }
  }

  async function question(map: MediaMap, playUrl: string): Promise<object> {
    const header = await addresses.findHeaders(map, playUrl);
    return header ? { playUrl, header } : { playUrl };
  }

  /** Probes an address and keeps nothing; null when the host cannot tell. */
  function parseMediaWithPlayUrl(playUrl: string): Promise<ZelMediaDetailInfo | null> {
    return probe('parseMedia', { playUrl }, ZelMediaDetailInfo);
  }

  /** The tags of a song; null when the host cannot tell. */
  async function parseMusic(
    music: ScraperMusicEntity,
    options?: AskOptions,
  ): Promise<ZelMusicDetailInfo | null> {
    try {
      const map = musicMap(music);
      const playUrl = await addresses.findProbedAddress(map, options);
      if (!playUrl) return null;
      const asked = await question(map, playUrl);
      const found = await probe('parseMusicInfo', asked, ZelMusicDetailInfo);
      return found && readable(found);
    } catch (error) {
      logcatd(`parseMusic: ${errorText(error)}`);
      return null;
    }
  }

  async function probe<T>(
    method: string,
    asked: object,
    read: (json: unknown) => T,
  ): Promise<T | null> {
    try {
      const answer = await channel.invoke(method, asked);
      return typeof answer === 'string' ? read(JSON.parse(answer)) : null;
    } catch (error) {
      logcatd(`${method}: ${errorText(error)}`);
      return null;
    }
  }

  return { parseMedia, parseMediaWithPlayUrl, parseMusic };
}

/** The host tells texts as they stand in the file, and few songs say in which encoding that is. */
function readable(found: ZelMusicDetailInfo): ZelMusicDetailInfo {
  const { title, artist, album, rawInform } = found;
  const beside = [title, artist, album].join('\n');
  const report = rawInform?.split('\n').map((line) => readOldText(line, beside));
  return { ...found, ...readSongNames(found), rawInform: report?.join('\n') ?? null };
}
