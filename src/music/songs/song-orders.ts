import { musicListOrder } from '../../app/preferences';
import { runGivingWay } from '../../base/give-way';
import { KnownOrders } from '../../base/known-orders';
import { sortInSteps } from '../../base/sort-in-steps';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';

type Songs = readonly ScraperMusicEntity[];

/** The orders of the song list. Chinese names stand by their character codes. */
export const songOrders = [
  { key: 'added_desc', label: '入库顺序(后→前)' },
  { key: 'added_asc', label: '入库顺序(前→后)' },
  { key: 'title_az', label: '按标题(A-Z)' },
  { key: 'title_za', label: '按标题(Z-A)' },
  { key: 'artist_az', label: '按歌手(A-Z)' },
  { key: 'artist_za', label: '按歌手(Z-A)' },
  { key: 'album_az', label: '按专辑(A-Z)' },
  { key: 'album_za', label: '按专辑(Z-A)' },
] as const;
export type SongOrder = (typeof songOrders)[number]['key'];

/** Puts songs in order that come newest first. */
const orders = new KnownOrders(async (songs: Songs, key: SongOrder, pause): Promise<Songs> => {
  if (key === 'added_desc') return songs;
  if (key === 'added_asc') return songs.toReversed();
  const [field, direction] = key.split('_') as ['title' | 'artist' | 'album', 'az' | 'za'];
  if (direction === 'za') return (await orders.get(songs, `${field}_az`, pause)).toReversed();
  const nameOf = (song: ScraperMusicEntity) => (song[field] ?? '').trim().toLowerCase();
  return runGivingWay(sortInSteps(songs, nameOf), pause);
});

export const inOrder = (songs: Songs, key: SongOrder) => orders.get(songs, key);

export const sortedBefore = (songs: Songs, key: SongOrder) => orders.peek(songs, key);

/** The song list then opens at once, in the order that the user has chosen. */
export const prepareSongList = async (songs: Songs) => inOrder(songs, await musicListOrder.get());

export const prepareOrders = (songs: Songs) =>
  orders.prepare(
    songs,
    songOrders.map(({ key }) => key),
  );
