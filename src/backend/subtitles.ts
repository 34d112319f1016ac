/*
 * Describes how subtitles are searched, matched, downloaded and uploaded, and shapes what is sent
 * and read. Callers pass request objects with optional fields; the `write` functions turn them
 * into bodies, and `filled` drops the optional values that carry nothing. Answers share an
 * envelope whose message may be called "message" or "msg". Search returns a list of short items,
 * while match and download return the details of a single subtitle or nothing.
 */
import type { Operations } from '../base/http/operation';
import {
  from,
  integer,
  lenientText,
  list,
  objectOrNothing,
  type RecordOf,
  record,
  text,
  truncated,
} from '../base/json-readers';
import { looseEnvelope } from './envelope';

/**
 * `name`, `count` and `pos` are sent as they are, also when they are 0 or empty; only the optional
 * fields are filtered.
 */
export interface SubtitleV2SearchRequest {
  name: string;
  count: number;
  pos: number;
  mediaId?: string | null;
  mediaType?: string | null;
  season?: number | null;
  episode?: number | null;
}

export interface SubtitleV2MatchRequest {
  tmdbId: string;
  mediaType: string;
  season?: number | null;
  episode?: number | null;
}

/**
 * `source` and `subtitleId` together go into every download; the other fields are left out of the
 * body when they are empty.
 */
export interface SubtitleV2DownloadRequest {
  source: string;
  subtitleId: string;
  fileId?: string | null;
  mediaName?: string | null;
  mediaType?: string | null;
  season?: number | null;
  episode?: number | null;
  mediaId?: string | null;
  sourceType?: string | null;
  language?: string | null;
}

const subtitleV2SearchRequest = {
  // Here `season` is sent in any case, unlike `episode`: null, 0 and negative numbers become -1,
  // and 2 stays 2. The language is fixed, so a caller cannot choose another one for a search.
  write: ({ name, count, pos, ...rest }: SubtitleV2SearchRequest) => ({
    name,
    count,
    pos,
    ...filled({ mediaId: rest.mediaId, mediaType: rest.mediaType }),
    season: rest.season && rest.season > 0 ? rest.season : -1,
    ...filled({ episode: rest.episode }),
    languages: 'zh-CN',
  }),
};

const subtitleV2MatchRequest = {
  // Without a season the key is left out altogether; the -1 of the search is not used here.
  write: ({ tmdbId, mediaType, season, episode }: SubtitleV2MatchRequest) => ({
    tmdbId,
    mediaType,
    ...filled({ season, episode }),
  }),
};

const subtitleV2DownloadRequest = {
  write: ({ source, subtitleId, ...rest }: SubtitleV2DownloadRequest) => ({
    source,
    subtitleId,
    ...filled({
      fileId: rest.fileId,
      mediaName: rest.mediaName,
      mediaType: rest.mediaType,
      season: rest.season,
      episode: rest.episode,
      mediaId: rest.mediaId,
      sourceType: rest.sourceType,
      language: rest.language,
    }),
  }),
};

/** Without empty texts and without numbers below 1: the server takes those for real values. */
function filled(values: Record<string, string | number | null | undefined>): object {
  // Numbers must be above 0, and other values must be truthy. The text "0" therefore stays, while
  // the number 0 goes.
  const isFilled = (value: unknown) => (typeof value === 'number' ? value > 0 : Boolean(value));
  // For example, { season: 0, episode: 3, mediaName: '' } becomes { episode: 3 }.
  return Object.fromEntries(Object.entries(values).filter(([, value]) => isFilled(value)));
}

/**
 * The two ids are read leniently, but the other texts are not.
 */
const subtitleSearchItem = record({
  subtitleId: lenientText,
  fileId: lenientText,
  subtitleName: text,
  format: text,
  source: text,
  language: text,
  downloadCount: truncated,
  season: truncated,
  episode: truncated,
});
export type SubtitleSearchItem = RecordOf<typeof subtitleSearchItem>;

/** One subtitle; `url` is where its file is fetched. */
const subtitleDetailInfo = record({
  subtitleId: lenientText,
  source: text,
  subtitleName: text,
  subtype: text,
  format: text,
  langDesc: text,
  url: text,
  sourceUrl: text,
  fileSize: text,
  seq: integer,
  episode: integer,
  transferStatus: integer,
});
export type SubtitleDetailInfo = RecordOf<typeof subtitleDetailInfo>;

/** The subtitle service calls its message otherwise. */
const subtitleEnvelope = { ...looseEnvelope, msg: from(['message', 'msg'], text) };

/**
 * Shared by match and download, so a change to it affects both.
 */
const detailAnswer = record({ ...subtitleEnvelope, data: objectOrNothing(subtitleDetailInfo) });
const subtitle = '/mediaplay/subtitle/v2';

/** Subtitles on the server. A match answers 200 when there is one, and 201 when there is none yet. */
export const subtitleOperations = {
  searchSubtitleV2: {
    method: 'POST',
    repeatable: true,
    path: `${subtitle}/search`,
    body: subtitleV2SearchRequest,
    answer: record({ ...subtitleEnvelope, data: list(subtitleSearchItem) }),
  },
  matchSubtitleV2: {
    method: 'POST',
    repeatable: true,
    path: `${subtitle}/match`,
    body: subtitleV2MatchRequest,
    answer: detailAnswer,
  },
  downloadSubtitleV2: {
    method: 'POST',
    repeatable: true,
    path: `${subtitle}/download`,
    body: subtitleV2DownloadRequest,
    answer: detailAnswer,
  },
  /** Parts: `tmdbId`, `mediaType`, `language`, of a series `season` and `episode`, and the `file`. */
  uploadSubtitleV2: {
    method: 'POST',
    path: `${subtitle}/upload`,
    body: { write: (form: FormData) => form },
    answer: record({ ...subtitleEnvelope, data: objectOrNothing(record({ url: text })) }),
  },
} as const satisfies Operations;
