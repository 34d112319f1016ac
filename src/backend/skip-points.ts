/*
 * Describes the request for skip points and reads its answer into typed records. The snake_case
 * keys of the server become camelCase here, and the numbers pass through one shared reader. The
 * table at the end is spread into the media API's service, which is where callers find
 * getMediaTimestamp.
 */
import type { Operations } from '../base/http/operation';
import {
  from,
  lenientReal,
  objectOrNothing,
  objectsOrNothing,
  type RecordOf,
  record,
  text,
  truncated,
} from '../base/json-readers';
import { looseEnvelope } from './envelope';

/**
 * Reads a real number first and then drops the fraction, so 1500.7 ends as 1500.
 */
const wholeNumber = (value: unknown) => truncated(lenientReal(value));

/** In milliseconds from the start of the film. */
const mediaTimestampSegment = record({
  startMs: from('start_ms', wholeNumber),
  endMs: from('end_ms', wholeNumber),
});
export type MediaTimestampSegment = RecordOf<typeof mediaTimestampSegment>;

/**
 * One reader serves all four kinds of segment, and each kind can hold several.
 */
const segments = objectsOrNothing(mediaTimestampSegment);

const mediaTimestampData = record({
  tmdbId: from('tmdb_id', wholeNumber),
  type: text,
  season: wholeNumber,
  episode: wholeNumber,
  intro: segments,
  recap: segments,
  credits: segments,
  preview: segments,
});
export type MediaTimestampData = RecordOf<typeof mediaTimestampData>;

/** Where intros and credits of a film or an episode lie. */
export const skipPointOperations = {
  getMediaTimestamp: {
    method: 'GET',
    path: '/mediaplay/media/getMediaTimestamp',
    query: ['mediaId?', 'mediaType?', 'duration?', 'season?', 'episode?'],
    answer: record({ ...looseEnvelope, data: objectOrNothing(mediaTimestampData) }),
  },
} as const satisfies Operations;
