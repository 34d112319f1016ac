/*
 * Recognises tracks from their tags or file names, invents lyrics and cover addresses for them,
 * and keeps a music library for each user. The library lies in the store under a kind built from
 * the request's source, with the track's path as key. Reports and updates write there, and results
 * are read back by version, page by page. Ids and lyrics are drawn from generators seeded with the
 * names, so they need no storing.
 */
import { Reply } from '../frame/reply';
import type { Call } from '../frame/server';
import type { Store } from '../frame/store';
import type { User } from './accounts';
import { success } from './envelope';
import { pageOf } from './library';
import type { MediaApi } from './media-api';
import { logDeletion, sourceOf } from './operate-logs';
import { pick, randomOf } from './titles/title';

interface Tags {
  path: string | null;
  title: string | null;
  artist: string | null;
  album: string | null;
  duration: number | null;
  thirdPartId: string | null;
  mediaType: string | null;
}

/** Music: what tracks are, their lyrics and covers, and each user's music library. */
export class Music {
  constructor(
    api: MediaApi,
    private store: Store,
  ) {
    const path = '/mediaplay/media/';
    api.forUser('POST', `${path}scraperMusic`, (_, { json, address }) => {
      const data = json<Tags[]>().map((tags) => ({
        ...tags,
        musicResult: recognise(tags, address),
      }));
      // Set after the spread, so that this code wins over the one in the envelope.
      return { ...success(data), code: 0 };
    });
    api.forUser('POST', `${path}reportScraperMusicResults`, (user, call) =>
      this.#report(user, call),
    );
    api.forUser('POST', `${path}getScraperMusicResults`, (user, call) => this.#results(user, call));
    api.forUser('POST', `${path}updateScraperMusicResults`, ({ userId }, { json, query }) => {
      const track = query.get('path') ?? '';
      // The path comes last so that it replaces a path in the body: the stored row and its key
      // then agree.
      store.put(musicKind(query), userId, track, { ...json<object>(), path: track });
      return success();
    });
    api.forUser('POST', `${path}deleteScraperMusicResults`, (user, call) =>
      this.#delete(user, call),
    );
    api.forUser('GET', `${path}music/getLyrics`, (_, { query }) =>
      Reply.text(lyrics(query.get('title') ?? '')),
    );
    api.forUser('GET', `${path}music/getArtistCover`, (_, { query, address }) =>
      success({ coverUrl: coverOf(address, 'artist', query.get('artist') ?? '') }),
    );
    // An empty album falls through to the artist as a missing one does, which ?? would not allow.
    api.forUser('GET', `${path}music/getAlbumCover`, (_, { query, address }) =>
      success({
        coverUrl: coverOf(address, 'album', query.get('album') || query.get('artist') || ''),
      }),
    );
  }

  #report({ userId }: User, { json, query }: Call): object {
    const tracks = json<{ path: string }[]>();
    const entries = tracks.map((track) => [track.path, track] as const);
    // Keyed by path, because deletion names tracks by path.
    this.store.putMany(musicKind(query), userId, entries);
    return success();
  }

  #results({ userId }: User, { query }: Call): object {
    const after = Number(query.get('version') ?? 0);
    // The row's version is added after the stored fields, so a field of that name in a report
    // cannot hide it.
    const data = this.store
      .list<object>(musicKind(query), userId, { after, ...pageOf(query) })
      .map(({ value, version }) => ({ ...value, version }));
    // Counts what is newer than the version asked for, not just the rows on this page.
    return success(data, { total: this.store.count(musicKind(query), userId, after) });
  }

  #delete({ userId }: User, { json, query }: Call): object {
    const paths = json<string[]>();
    const operateType = query.get('operateType') ?? '';
    // This text is the beginning of what musicKind builds for every source; the two have to change
    // together.
    if (operateType === 'allMusicDelete') this.store.removeKinds('music/', userId);
    for (const path of paths) this.store.remove(musicKind(query), userId, path);
    logDeletion(this.store, userId, query, paths);
    return success();
  }
}

/**
 * A request with scraperType=samba and appUserId=share gives "music/samba/share". Writing, reading
 * and deleting must go through here to meet the same rows.
 */
function musicKind(query: URLSearchParams): string {
  const { type, appUserId } = sourceOf(query);
  return `music/${type}/${appUserId}`;
}

/** The track of these tags; a file without tags may be called "artist - title". */
function recognise({ path, title, artist, album }: Tags, site: string): object | null {
  // The last part of the path without its extension: "music/Ann - Rain.mp3" becomes "Ann - Rain".
  // A null path gives an empty name.
  const file =
    path
      ?.split('/')
      .at(-1)
      ?.replace(/\.\w+$/, '') ?? '';
  // The file name decides here, even where the tags hold a title.
  if (/unknown/i.test(file)) return null;
  const [before = '', after] = file.split(' - ');
  // Tags win, and empty ones count as missing. "Ann - Rain" gives the title "Rain" and the artist
  // "Ann"; "03. Rain" has no second part, so it loses its track number and has no artist.
  const known = {
    title: title || after || before.replace(/^\d+[\s._-]+/, ''),
    artist: artist || (after ? before : ''),
    album: album || '',
  };
  if (!known.title) return null;
  // The id depends on title and artist alone, so copies of a track in different folders share it.
  return {
    id: 1 + Math.floor(randomOf(`${known.title}/${known.artist}`)() * 2 ** 31),
    ...known,
    artistCover: known.artist && coverOf(site, 'artist', known.artist),
    albumCover: coverOf(site, 'album', known.album || known.title),
    lyrics: lyrics(known.title),
    lyricsLines: [],
  };
}

/**
 * Encoding keeps a slash or a space in a name from breaking the address into other parts.
 */
function coverOf(site: string, kind: 'artist' | 'album', name: string): string | null {
  return name ? `${site}/t/p/w500/${kind}/${encodeURIComponent(name)}.jpg` : null;
}

const LINES = [
  '风从窗外经过',
  '带走昨天的歌',
  '街灯一盏一盏',
  '替我数着沉默',
  '你说海的那边',
  '有人等过春天',
  '我把名字写下',
  '又被潮水擦去',
  '慢一点 再慢一点',
  '让夜色听见',
  '如果路还很长',
  '就唱到天亮',
];

/** Lines of our own for any song, with their times; nothing for one without a title. */
function lyrics(title: string): string {
  if (!title.trim()) return '';
  const random = randomOf(title);
  // The title is sung first, then 16 picked lines, 17 in all.
  const lines = [title, ...Array.from({ length: 16 }, () => pick(random, LINES))];
  return lines
    .map((line, index) => {
      // A line every nine seconds: the last, with index 16, starts at 144 seconds and is marked
      // [02:24.00].
      const seconds = index * 9;
      const two = (value: number) => `${value}`.padStart(2, '0');
      return `[${two(Math.floor(seconds / 60))}:${two(seconds % 60)}.00]${line}`;
    })
    .join('\n');
}
