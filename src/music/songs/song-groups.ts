import { type Pause, runGivingWay } from '../../base/give-way';
import { oncePerList } from '../../base/once-per-list';
import { mapInSteps, runSteps, type Steps } from '../../base/steps';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { resolveMusicArtistCover, resolveMusicTrackCover } from './song-cover';

type Songs = readonly ScraperMusicEntity[];

/** The songs of one name; there are no albums and artists but these. The newest song comes first. */
export interface MusicAlbumGroup {
  readonly album: string;
  /** May be empty. */
  readonly artist: string;
  readonly tracks: Songs;
}
export interface MusicArtistGroup {
  readonly artist: string;
  readonly tracks: Songs;
}

/** An artist may have a thousand songs. */
const GROUPS_PER_STEP = 4;

/** Most songs of a group may be without a picture: each group is looked through once. */
class Covers {
  readonly #known = new WeakMap<Songs, string>();

  constructor(private readonly find: (tracks: Songs) => string) {}

  readonly of = (tracks: Songs): string => {
    const known = this.#known.get(tracks);
    if (known !== undefined) return known;
    const cover = this.find(tracks);
    this.#known.set(tracks, cover);
    return cover;
  };
}

const albumCovers = new Covers((tracks) => firstOf(tracks, resolveMusicTrackCover));
/** An older song's picture of the artist comes before the newest song's album. */
const artistCovers = new Covers(
  (tracks) =>
    firstOf(tracks, ({ artistCover }) => artistCover?.trim() ?? '') ||
    firstOf(tracks, resolveMusicArtistCover),
);

export const MusicAlbumGroup = {
  groupFromLibrary: (songs: Songs): MusicAlbumGroup[] => runSteps(albumSteps(songs)),
  coverSource: ({ tracks }: MusicAlbumGroup): string => albumCovers.of(tracks),
};

export const MusicArtistGroup = {
  groupFromLibrary: (songs: Songs): MusicArtistGroup[] => runSteps(artistSteps(songs)),
  coverSource: ({ tracks }: MusicArtistGroup): string => artistCovers.of(tracks),
};

/** The groups of the whole library, worked out once for each of its states. */
export const libraryAlbums = oncePerList((songs: Songs, pause: Pause) =>
  runGivingWay(albumSteps(songs), pause),
);
export const libraryArtists = oncePerList((songs: Songs, pause: Pause) =>
  runGivingWay(artistSteps(songs), pause),
);

/** When a group was last added to. */
export function latestMs({
  tracks,
}: {
  tracks: readonly Pick<ScraperMusicEntity, 'createdAt'>[];
}): number {
  return tracks[0]?.createdAt ?? 0;
}

function* albumSteps(songs: Songs): Steps<MusicAlbumGroup[]> {
  const groups = yield* groupSteps(songs, ({ album, artist }) =>
    album?.trim() ? `${keyOf(album)}\u0001${keyOf(artist)}` : null,
  );
  yield* mapInSteps(groups, albumCovers.of, GROUPS_PER_STEP);
  return groups.map((tracks) => ({
    album: tracks[0]!.album?.trim() ?? '',
    artist: tracks[0]!.artist?.trim() ?? '',
    tracks,
  }));
}

function* artistSteps(songs: Songs): Steps<MusicArtistGroup[]> {
  const groups = yield* groupSteps(songs, ({ artist }) => keyOf(artist) || null);
  yield* mapInSteps(groups, artistCovers.of, GROUPS_PER_STEP);
  return groups.map((tracks) => ({ artist: tracks[0]!.artist?.trim() ?? '', tracks }));
}

/** Letters count alike, small or large. A song without a key is in no group. */
function* groupSteps(
  songs: Songs,
  key: (song: ScraperMusicEntity) => string | null,
): Steps<ScraperMusicEntity[][]> {
  const groups = new Map<string, ScraperMusicEntity[]>();
  let areInOrder = true;
  yield* mapInSteps(songs, (song, place) => {
    areInOrder &&= place === 0 || newestFirst(songs[place - 1]!, song) <= 0;
    const name = key(song);
    if (name === null) return;
    const group = groups.get(name);
    if (group) group.push(song);
    else groups.set(name, [song]);
  });
  const found = [...groups.values()];
  // The library is in order; an artist may have thousands of songs.
  if (!areInOrder) for (const group of found) group.sort(newestFirst);
  return found.sort((one, other) => newestFirst(one[0]!, other[0]!));
}

function newestFirst(one: ScraperMusicEntity, other: ScraperMusicEntity): number {
  return (other.createdAt ?? 0) - (one.createdAt ?? 0);
}

function keyOf(name: string | null): string {
  return name?.trim().toLowerCase() ?? '';
}

function firstOf(tracks: Songs, cover: (song: ScraperMusicEntity) => string): string {
  for (const track of tracks) {
    const found = cover(track);
    if (found) return found;
  }
  return '';
}
