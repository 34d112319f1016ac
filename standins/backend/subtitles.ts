/*
 * Offers subtitles for search, matching, upload and download. An upload is stored under a key made
 * of media type, id, season and episode, and match looks there before it falls back to an invented
 * subtitle. Answers carry an address on this server, and the file route behind it returns the
 * uploaded text or makes up lines. The language of an invented subtitle is known just from the end
 * of its id, so the suffixes -zh and -en must survive on the way.
 */
import { Reply } from '../frame/reply';
import type { Call, StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import { md5 } from './checks';
import { refusal, success } from './envelope';
import type { MediaApi } from './media-api';
import type { Title } from './titles/title';
import type { Titles } from './titles/titles';

interface Wanted {
  tmdbId?: string;
  mediaId?: string;
  mediaType?: string;
  season?: number;
  episode?: number;
}

interface Uploaded {
  name: string;
  text: string;
}

const LANGUAGES = { zh: '简体中文', en: 'English' };

/** Online subtitles: invented ones for the titles known by heart, and those that users upload. */
export class Subtitles {
  constructor(
    api: MediaApi,
    server: StandinServer,
    private store: Store,
    private titles: Titles,
  ) {
    const path = '/mediaplay/subtitle/v2/';
    api.forUser('POST', `${path}search`, (_, { json }) => success(this.#search(json())));
    api.forUser('POST', `${path}match`, (_, call) => this.#match(call));
    api.forUser('POST', `${path}download`, (_, { json, address }) => {
      const { subtitleId, mediaName } = json<{ subtitleId: string; mediaName?: string }>();
      return success(detail(address, subtitleId, mediaName ?? '字幕'));
    });
    api.forUser('POST', `${path}upload`, (_, call) => this.#upload(call));
    server.route('GET', '/subtitles/:id.srt', ({ params }) => this.#file(params.id ?? ''));
  }

  #search({ mediaId, mediaType, season, episode, ...query }: Wanted & { name?: string }): object[] {
    // The name from the catalogue goes before the one in the query, which serves for titles that
    // are not found.
    const title = this.titles.byId(mediaType ?? '', Number(mediaId));
    const name = title?.name ?? query.name ?? '';
    // One result per language, in the order of LANGUAGES, so zh shows 1200 downloads and en 500.
    // The hash ties the id to name, season and episode; #file reads the language back from the
    // suffix.
    return Object.keys(LANGUAGES).map((language, index) => ({
      subtitleId: `${md5(`${name}/${season}/${episode}`).slice(0, 12)}-${language}`,
      fileId: index + 1,
      subtitleName: `${name}.${language}.srt`,
      format: 'srt',
      source: 'assrt',
      language,
      downloadCount: 1200 - index * 700,
      season: (season ?? 0) > 0 ? season : null,
      episode: episode ?? null,
    }));
  }

  /** 200: there is one. 201: there is none yet. */
  #match({ json, address }: Call): object {
    const wanted = json<Wanted>();
    // The user's own upload wins, even for a title that is not in the catalogue.
    const uploaded = this.store.get<Uploaded>('subtitle', '', keyOf(wanted));
    if (uploaded) return success(detail(address, keyOf(wanted), uploaded.name));
    const title = this.titles.byId(wanted.mediaType ?? '', Number(wanted.tmdbId));
    if (!title) return refusal('影片不存在', 404);
    if (!isKnownByHeart(title)) return { ...success(null), code: 201, msg: '暂无匹配的字幕' };
    // Nothing is stored under this id, so opening its address leads #file to the invented Chinese
    // lines.
    return success(detail(address, `${keyOf(wanted)}-zh`, `${title.name}.zh.srt`));
  }

  async #upload({ body, headers, address }: Call): Promise<object> {
    // Response does the parsing of the multipart body. It needs the original content type, because
    // that header names the boundary between the parts.
    const form = await new Response(new Uint8Array(body), {
      headers: { 'content-type': headers['content-type'] ?? '' },
    }).formData();
    const file = form.get('file');
    if (!(file instanceof File)) return refusal('缺少字幕文件');
    const text = (name: string) => `${form.get(name) ?? ''}`;
    // An empty season or episode becomes 0 and so gives the same key as a missing one in #match.
    const key = keyOf({
      tmdbId: text('tmdbId'),
      mediaType: text('mediaType'),
      season: Number(text('season')),
      episode: Number(text('episode')),
    });
    this.store.put('subtitle', '', key, { name: file.name, text: await file.text() });
    return success({ url: addressOf(address, key) });
  }

  #file(id: string): Reply {
    // An id without an upload is no error here: it gets invented lines, in English if it ends in
    // -en.
    const uploaded = this.store.get<Uploaded>('subtitle', '', id);
    return Reply.text(uploaded?.text ?? inventedLines(id.endsWith('-en')));
  }
}

function isKnownByHeart(title: Title): boolean {
  return title.id < 1_000_000;
}

/**
 * A film with id 1001 gives movie-1001-0-0. Season and episode fall back to 0, so undefined, 0 and
 * NaN share one key.
 */
function keyOf({ tmdbId, mediaType, season, episode }: Wanted): string {
  return [mediaType, tmdbId, season || 0, episode || 0].join('-');
}

function addressOf(site: string, id: string): string {
  return `${site}/subtitles/${encodeURIComponent(id)}.srt`;
}

function detail(site: string, id: string, name: string): object {
  const url = addressOf(site, id);
  return {
    subtitleId: id,
    source: 'assrt',
    subtitleName: name,
    subtype: 'SRT',
    format: 'srt',
    langDesc: id.endsWith('-en') ? LANGUAGES.en : LANGUAGES.zh,
    url,
    sourceUrl: url,
    fileSize: '2048',
    seq: 1,
    episode: null,
    transferStatus: 1,
  };
}

/** A line every five seconds for three hours, so that it is seen wherever one looks. */
function inventedLines(english: boolean): string {
  // Cuts the clock time out of an ISO date: 5 seconds become 00:00:05,000. This holds below 24
  // hours, and the last line starts at 02:59:55.
  const time = (seconds: number) => `${new Date(seconds * 1000).toISOString().slice(11, 19)},000`;
  return Array.from({ length: 2160 }, (_, index) => {
    const start = index * 5;
    const text = english ? `Subtitle line ${index + 1}` : `第 ${index + 1} 句字幕`;
    return `${index + 1}\n${time(start)} --> ${time(start + 4)}\n${text}\n`;
  }).join('\n');
}
