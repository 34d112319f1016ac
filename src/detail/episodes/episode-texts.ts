import type { Episode } from '../../backend/episodes';

type Named = Pick<Episode, 'episodeNumber' | 'name'>;

export function getEpisodeName({ episodeNumber, name }: Named): string {
  if (!episodeNumber) return name ?? '';
  if (!name) return `第${episodeNumber}集`;
  return name.startsWith('第') && name.includes('集') ? name : `第${episodeNumber}集 ${name}`;
}

/** In the grid of all episodes there is room for a number only. */
export function getEpisodeLabel({ episodeNumber }: Named, index: number): string {
  return `${episodeNumber ?? index + 1}`.padStart(2, '0');
}
