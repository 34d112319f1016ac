import type { Operations } from '../base/http/operation';
import { optional, type RecordOf, record, required, text } from '../base/json-readers';
import { looseEnvelope } from './envelope';

/** The address of a picture. */
const musicCoverData = record({ coverUrl: text });
export type MusicCoverData = RecordOf<typeof musicCoverData>;

const cover = record({ ...looseEnvelope, data: optional(musicCoverData) });
const music = '/mediaplay/media/music';

/** What the music pages show beside a track. The answer for lyrics is the lyrics' text itself. */
export const musicDetailOperations = {
  getMusicLyrics: {
    method: 'GET',
    path: `${music}/getLyrics`,
    query: ['title?', 'album?', 'artist?'],
    answer: required(text),
    format: 'text',
  },
  getArtistCover: {
    method: 'GET',
    path: `${music}/getArtistCover`,
    query: ['artist'],
    answer: cover,
  },
  getAlbumCover: {
    method: 'GET',
    path: `${music}/getAlbumCover`,
    query: ['album', 'artist'],
    answer: cover,
  },
} as const satisfies Operations;
