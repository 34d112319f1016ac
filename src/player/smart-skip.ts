import type { MediaTimestampSegment } from '../backend/skip-points';
import { orElse, record, text, truncated } from '../base/json-readers';
import { errorText } from '../base/mask-secrets';
import { logcatd, logcate } from '../host/log';
import { type AskedMedia, askedMedia, isKnown } from './asked-media';
import type { MediaMap } from './media-map';
import type { PlayerServices } from './player-services';

/** Times from the beginning, in milliseconds; -1 where there is none. */
interface SkipPoints {
  readonly introStartMs: number;
  readonly introEndMs: number;
  readonly creditsStartMs: number;
  readonly creditsEndMs: number;
}
const blank: SkipPoints = {
  introStartMs: -1,
  introEndMs: -1,
  creditsStartMs: -1,
  creditsEndMs: -1,
};

/** So many answers are remembered. */
const LIMIT = 50;

const question = record({
  mediaId: orElse(truncated, 0),
  mediaType: orElse(text, ''),
  durationMs: orElse(truncated, 0),
});

/** Where intro and credits lie, as the backend has found them out. */
export function smartSkip({ api, repository }: Pick<PlayerServices, 'api' | 'repository'>) {
  const known = new Map<string, SkipPoints>();

  /** Never fails: without an answer the film plays from end to end. */
  async function getSmartSkipInfo(map: MediaMap): Promise<SkipPoints> {
    try {
      return (await find(map)) ?? blank;
    } catch (error) {
      logcate(`getSmartSkipInfo error: ${errorText(error)}`);
      return blank;
    }
  }

  async function find(map: MediaMap): Promise<SkipPoints | null> {
    const { mediaId, mediaType, durationMs } = question(map);
    if (durationMs < 1) return null;
    // A title that is named is taken by its word, whatever the library says of its season.
    const isNamed = mediaId > 0 && mediaType !== '';
    const media = await askedMedia(isNamed ? { ...map, path: null } : map, repository);
    if (!isKnown(media)) return null;
    const key = [media.mediaType, media.mediaId, media.season, media.episode].join('-');
    return known.get(key) ?? ask(media, durationMs, key);
  }

  async function ask(media: AskedMedia, duration: number, key: string): Promise<SkipPoints | null> {
    const { mediaId, mediaType, season, episode } = media;
    const place = mediaType === 'tv' ? { season, episode } : {};
    const { data: answer } = await api.getMediaTimestamp({
      mediaId,
      mediaType,
      duration,
      ...place,
    });
    logcatd(`getMediaTimestamp ${key} code: ${answer.code} msg: ${answer.msg}`);
    if (answer.code !== 200) return null;
    const intro = firstSegmentWith(answer.data?.intro, 'endMs');
    const credits = firstSegmentWith(answer.data?.credits, 'startMs');
    const points = {
      introStartMs: intro ? (intro.startMs ?? 0) : -1,
      introEndMs: intro?.endMs ?? -1,
      creditsStartMs: credits?.startMs ?? -1,
      creditsEndMs: credits?.endMs ?? -1,
    };
    if (known.size > LIMIT) known.clear();
    known.set(key, points);
    return points;
  }

  return { getSmartSkipInfo };
}

function firstSegmentWith(
  segments: readonly MediaTimestampSegment[] | null | undefined,
  edge: keyof MediaTimestampSegment,
): MediaTimestampSegment | undefined {
  return segments?.find((segment) => (segment[edge] ?? 0) > 0);
}
