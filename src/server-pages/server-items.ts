import type { EmbyItem } from '../media-servers/emby-item';

/** Of a view that holds films; its name can be in any language. */
export function isMovieLibrary({ CollectionType, Type }: EmbyItem): boolean {
  return CollectionType === 'movies' || Type === 'Movie';
}

export function libraryName(library: EmbyItem): string {
  return library.Name || (isMovieLibrary(library) ? '电影' : '动漫');
}

/** How far it was watched, from 0 to 1. */
export function watchedShare({ UserData, RunTimeTicks }: EmbyItem): number {
  const ratio = (UserData?.PlaybackPositionTicks ?? 0) / (RunTimeTicks || 1);
  return Math.min(1, Math.max(0, ratio));
}
