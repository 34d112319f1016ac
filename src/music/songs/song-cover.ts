import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';

type Covers = Pick<ScraperMusicEntity, 'albumCover' | 'artistCover'>;

/** The picture of a song wherever one is shown; "" when it has none. */
export function resolveMusicTrackCover({ albumCover, artistCover }: Covers): string {
  return albumCover?.trim() || artistCover?.trim() || '';
}

/** The picture of a song that stands for its artist. */
export function resolveMusicArtistCover({ albumCover, artistCover }: Covers): string {
  return artistCover?.trim() || albumCover?.trim() || '';
}
