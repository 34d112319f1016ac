import type { MediaActor, MediaDetailInfo, MediaRatingData } from '../backend/media-details';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';

/** What the page writes about a title. "Detail" is the backend's, which comes after the row. */

export function isFilm({ mediaType }: ScraperMediaEntity): boolean {
  return mediaType === 'movie';
}

export function isSeries({ mediaType }: ScraperMediaEntity): boolean {
  return mediaType === 'tv';
}

export function getDateStr(media: ScraperMediaEntity, detail: MediaDetailInfo | null): string {
  const date = isFilm(media)
    ? (detail?.release_date ?? media.releaseDate)
    : (detail?.first_air_date ?? media.firstAirDate);
  return date ? `${date} 上映` : '上映时间：未知';
}

interface FoundEpisodes {
  /** How many episodes of the season have a file; null while nobody knows. */
  found: number | null;
  season: number | null;
}

export function getEpisodeCountStr(
  media: ScraperMediaEntity,
  detail: MediaDetailInfo | null,
  { found, season }: FoundEpisodes,
): string {
  if (!isSeries(media)) return '共1集';
  const shown = detail?.seasons?.find(({ season_number }) => season_number === season);
  const total = shown?.episode_count ?? null;
  if (found === null) return total === null ? '' : `共${total}集`;
  return total === null ? `共${found}集` : `共${total}集（找到${found}集）`;
}

/** Empty while nothing at all is known about the title. */
export function getOverview(media: ScraperMediaEntity, detail: MediaDetailInfo | null): string {
  const title = (isFilm(media) ? detail?.title : detail?.name) ?? '';
  const overview = detail?.overview ?? media.overview ?? '';
  return title || overview ? `${title} : ${overview}` : '';
}

interface RatingItem {
  icon: string;
  value: string;
}

/** The sites that have a rating, each on its own scale. */
export function getRatingItems(rating: MediaRatingData | null): RatingItem[] {
  if (!rating) return [];
  const items: [icon: string, value: number | null, write: (value: number) => string][] = [
    ['lanfanqie', rating.fanqie, (value) => `${Math.round(value)}%`],
    ['douban', rating.douban, oneDecimal],
    ['tmdb', rating.tmbd, oneDecimal],
    ['imdb', rating.imdb, oneDecimal],
  ];
  return items.flatMap(([icon, value, write]) =>
    value !== null && value > 0 ? [{ icon: `assets/images/${icon}.png`, value: write(value) }] : [],
  );
}

const oneDecimal = (value: number) => value.toFixed(1);

export function getRole({ character, job }: MediaActor): string {
  if (character) return `饰演：${character}`;
  return job === 'Director' ? '导演' : '演员';
}

/** Where the file lies; nothing without a path. */
export function getFileLines({ path, thirdPartId }: ScraperMediaEntity): string[] {
  if (!path) return [];
  const parts = path.replaceAll('\\', '/').split('/');
  const name = parts.pop();
  if (parts.length === 0) return [`路径: ${path}`];
  return [`文件名: ${name}`, `路径: ${parts.join('/')}`, `id: ${thirdPartId ?? ''}`];
}
