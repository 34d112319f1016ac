import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';

type Named = Pick<ScraperMusicEntity, 'title' | 'artist' | 'album'>;

export const titleOf = ({ title }: Pick<Named, 'title'>) => title?.trim() || '未知歌曲';

/** The artist and the album, or the one that is known. */
export const artistAndAlbum = ({ artist, album }: Named) =>
  [artist?.trim(), album?.trim()].filter(Boolean).join(' - ');
