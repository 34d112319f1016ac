/*
 * Turns the player's questions about subtitles into backend requests and gives the answers back as
 * JSON text. Each question first goes through `askedMedia`, which tells which film or episode is
 * meant. A search gives one text for each hit, and the fields of a chosen hit come back in the map
 * of the detail question. A failed request does not reach the player as an error: a search ends in
 * an empty list, the other two in a text with code -1.
 */
import type { SubtitleDetailInfo } from '../backend/subtitles';
import { lenientText, orElse, record, text } from '../base/json-readers';
import { errorText } from '../base/mask-secrets';
import { logcatd, logcate } from '../host/log';
import { askedMedia, isKnown } from './asked-media';
import type { MediaMap } from './media-map';
import type { PlayerServices } from './player-services';

const chosenHit = record({
  subtitleId: orElse(lenientText, ''),
  fileId: lenientText,
  mediaName: text,
  source: orElse(text, ''),
  language: text,
});

/** The shelf of this provider finds its files by their titles. */
const ASSRT = 'assrt';

/** Subtitles of the backend. The player gets texts of JSON and fetches the files itself. */
export function onlineSubtitles({ api, repository }: Pick<PlayerServices, 'api' | 'repository'>) {
  /** A text for each hit; none when nothing is found, or nobody answers. */
  async function searchOnlineSubtitle(map: MediaMap): Promise<string[]> {
    const name = text(map.name);
    // Ends before the repository or the backend is asked.
    if (!name) return [];
    const { mediaId, mediaType, season, episode } = await askedMedia(map, repository);
    const request = { name, count: 20, pos: 0, mediaId, mediaType, season, episode };
    try {
      const { data: answer } = await api.searchSubtitleV2(request);
      const { code, msg, data } = answer;
      logcatd(`searchOnlineSubtitle code:${code} msg:${msg} size:${data?.length ?? 0}`);
      // A code other than 200 and missing data both give an empty list, so only the log tells a
      // refusal from a search without hits.
      return code === 200 ? (data ?? []).map((hit) => JSON.stringify(hit)) : [];
    } catch (error) {
      logcate(`searchOnlineSubtitle error: ${errorText(error)}`);
      return [];
    }
  }

  /** The backend chooses one. */
  async function matchOnlineSubtitle(map: MediaMap): Promise<string> {
    const media = await askedMedia(map, repository);
    if (!isKnown(media)) return shortReply(201, '缺少影片信息，无法匹配');
    const { mediaId: tmdbId, mediaType, season, episode } = media;
    return reply('matchOnlineSubtitle', '', () =>
      api.matchSubtitleV2({ tmdbId, mediaType, season, episode }),
    );
  }

  /** Where the file of a hit can be fetched. */
  async function getOnlineSubtitleDetail(map: MediaMap): Promise<string> {
    const { subtitleId, fileId, mediaName, source: given, language } = chosenHit(map);
    const source = given || ASSRT;
    // An empty source counts as `ASSRT`, which needs the title as well as the id. With id "7" and
    // no `mediaName`, source "" ends here with 402, while source "x" goes on.
    if (!subtitleId || (source === ASSRT && !mediaName)) return shortReply(402, '参数缺失');
    const { mediaType, season, episode, mediaId, sourceType } = await askedMedia(map, repository);
    // A series without an episode number above 0 is asked for as a film: "tv" with episode 0 is
    // sent as "movie".
    const request = {
      ...{ source, subtitleId, fileId, mediaName, season, episode, mediaId, sourceType, language },
      mediaType: mediaType === 'tv' && episode > 0 ? 'tv' : 'movie',
    };
    return reply('getOnlineSubtitleDetail', subtitleId, () => api.downloadSubtitleV2(request));
  }

  return { searchOnlineSubtitle, matchOnlineSubtitle, getOnlineSubtitleDetail };
}

type Ask = PlayerServices['api']['matchSubtitleV2' | 'downloadSubtitleV2'];

/** The answer as it is: the player judges its code. */
async function reply(name: string, wantedId: string, ask: () => ReturnType<Ask>): Promise<string> {
  // `ask` is called inside the `try`, so a failed request becomes a reply with code -1.
  try {
    const { code, msg, data } = (await ask()).data;
    logcatd(`${name} code:${code} msg:${msg} url:${data?.url}`);
    return JSON.stringify({ code: code ?? -1, message: msg ?? '', ...describe(data, wantedId) });
  } catch (error) {
    logcate(`${name} error: ${errorText(error)}`);
    return shortReply(-1, errorText(error));
  }
}

/**
 * Without a detail every key is still there with its default, and the id that was asked for stands
 * in for a missing one.
 */
function describe(detail: SubtitleDetailInfo | null, wantedId: string): object {
  return {
    subtitleId: detail?.subtitleId ?? wantedId,
    subtitleName: detail?.subtitleName ?? '',
    subtype: detail?.subtype ?? '',
    format: detail?.format ?? '',
    langDesc: detail?.langDesc ?? '',
    url: detail?.url ?? '',
    sourceUrl: detail?.sourceUrl ?? '',
    fileSize: detail?.fileSize ?? '',
    seq: detail?.seq ?? null,
    episode: detail?.episode ?? null,
    transferStatus: detail?.transferStatus ?? 0,
  };
}

function shortReply(code: number, message: string): string {
  return JSON.stringify({ code, message, url: '', sourceUrl: '' });
}
