/*
 * Lists the orders in which a song page can be sorted, each with its key, its label and a
 * comparison built from the date added or from one text field.
 */
import { type Comparison, compareTexts, reversed } from '../../base/compare';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';

type Compare = Comparison<ScraperMusicEntity>;

/**
 * A song without a date counts as 0 and so comes before every song dated later than that;
 * reversed, it comes after them.
 */
const added: Compare = (one, other) => (one.createdAt ?? 0) - (other.createdAt ?? 0);
/**
 * A missing text counts as empty. Trimming and small letters make " Abba" and "abba" equal.
 */
const by =
  (field: 'title' | 'artist' | 'album'): Compare =>
  (one, other) => {
    const textOf = (song: ScraperMusicEntity) => (song[field] ?? '').trim().toLowerCase();
    return compareTexts(textOf(one), textOf(other));
  };

/** The orders of one album. A playlist has two more. */
export const albumOrders = [
  { key: 'added_desc', label: '入库顺序(后到前)', compare: reversed(added) },
  { key: 'added_asc', label: '入库顺序(前到后)', compare: added },
  { key: 'title_az', label: '按标题(A-Z)', compare: by('title') },
  { key: 'title_za', label: '按标题(Z-A)', compare: reversed(by('title')) },
  { key: 'artist_az', label: '按歌手(A-Z)', compare: by('artist') },
  { key: 'artist_za', label: '按歌手(Z-A)', compare: reversed(by('artist')) },
] as const;

export const playlistOrders = [
  ...albumOrders,
  { key: 'album_az', label: '按专辑(A-Z)', compare: by('album') },
  { key: 'album_za', label: '按专辑(Z-A)', compare: reversed(by('album')) },
] as const;
/**
 * Covers the album orders too, as the playlist's list contains them.
 */
export type SongPageOrder = (typeof playlistOrders)[number]['key'];
