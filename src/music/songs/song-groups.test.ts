/*
 * Checks how one library of four songs is grouped, tagged, sorted and searched. The tests share
 * these songs, so a changed field can alter the numbers expected in several of them.
 */
import { expect, test } from 'vitest';
import { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { tagPlaylists, tagsOf } from '../home/tag-playlists';
import { searchSongs } from '../search/song-search';
import { MusicAlbumGroup, MusicArtistGroup } from './song-groups';
import { inOrder, songOrders } from './song-orders';

let count = 0;
const song = (values: Partial<ScraperMusicEntity>) =>
  ScraperMusicEntity.create({ path: `local://${count++}`, ...values });

/**
 * The times 5, 9, none and 1 are not newest first, so grouping has to sort each group itself. A
 * missing time counts as 0, the oldest.
 */
const songs = [
  song({ title: 'b', album: 'Blue', artist: 'Ann', createdAt: 5, albumCover: ' ' }),
  song({ title: 'A', album: 'blue ', artist: 'ANN', createdAt: 9, tag: 'A; B|C' }),
  song({
    title: 'c',
    album: 'Blue',
    artist: 'Bob',
    artistCover: 'bob',
    tag: '["A","","favorite"]',
  }),
  song({ title: '', artist: 'Ann', createdAt: 1, artistCover: 'ann', albumCover: 'old' }),
];

test('songs of one name are one album or artist, whatever the letters', () => {
  // The newest song, time 9, lends its spelling to the group. Bob's "Blue" stands apart because
  // the artist is part of the key.
  const albums = MusicAlbumGroup.groupFromLibrary(songs);
  expect(albums.map(({ album, artist, tracks }) => [album, artist, tracks.length])).toEqual([
    ['blue', 'ANN', 2],
    ['Blue', 'Bob', 1],
  ]);
  const artists = MusicArtistGroup.groupFromLibrary(songs);
  expect(artists.map(({ artist, tracks }) => [artist, tracks.length])).toEqual([
    ['ANN', 3],
    ['Bob', 1],
  ]);
  // Ann's picture comes from her oldest song, the only one of hers with an artist cover.
  expect(artists.map(MusicArtistGroup.coverSource)).toEqual(['ann', 'bob']);
  expect(albums.map(MusicAlbumGroup.coverSource)).toEqual(['', 'bob']);
});

test('tags name playlists in all their forms', () => {
  // An unfinished list is split like plain text, and its bracket stays in the name.
  expect(tagsOf('[A;B')).toEqual(['[A', 'B']);
  expect([...tagPlaylists(songs)].map(([name, list]) => [name, list.length])).toEqual([
    ['A', 2],
    ['B', 1],
    ['C', 1],
  ]);
});

test('the library stands in each of its orders', async () => {
  const newestFirst = songs.toSorted((one, other) => (other.createdAt ?? 0) - (one.createdAt ?? 0));
  const shown = await Promise.all(
    songOrders.map(async ({ key }) => {
      // The input must come newest first, as added_desc returns it unchanged.
      const sorted = await inOrder(newestFirst, key);
      return `${key} ${sorted.map(({ title }) => title || '-').join('')}`;
    }),
  );
  expect(shown.slice(0, 4)).toEqual([
    'added_desc Ab-c',
    'added_asc c-bA',
    'title_az -Abc',
    'title_za cbA-',
  ]);
});

// "_" stands for one character and "%" for a run of them, while "." has no special meaning; blank
// text finds nothing.
test.each([
  ['  ann ', 3],
  ['bl_e', 3],
  ['b%e', 3],
  ['.', 0],
  ['  ', 0],
])('"%s" finds %i songs', async (text, found) => {
  expect(await searchSongs(songs, text)).toHaveLength(found);
});
