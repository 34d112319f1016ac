import { EmbyListRoute, type ServiceType } from '../routes/routes';
import type { EmbyItem } from './emby-item';

/** A library of a media server, which the server itself calls a view. */
export type ServerLibrary = Pick<EmbyItem, 'Id' | 'Name' | 'Type' | 'CollectionType' | 'ImageTags'>;

/** The app shows those with films and series; their names can be in any language. */
export function isVideoLibrary({ CollectionType, Type }: ServerLibrary): boolean {
  return (
    ['movies', 'tvshows'].includes(CollectionType ?? '') ||
    ['Movie', 'Series', 'CollectionFolder'].includes(Type ?? '')
  );
}

export function isMovieLibrary({ CollectionType, Type }: ServerLibrary): boolean {
  return CollectionType === 'movies' || Type === 'Movie';
}

export function libraryName(library: ServerLibrary): string {
  return library.Name || (isMovieLibrary(library) ? '电影' : '动漫');
}

/** The page with all that lies in it. */
export function libraryRoute(
  library: ServerLibrary,
  server: { readonly connectionId: string; readonly serviceType: ServiceType },
  title = libraryName(library),
) {
  const mediaType = isMovieLibrary(library) ? 'movie' : 'series';
  return EmbyListRoute({ ...server, parentId: library.Id ?? '', title, mediaType });
}
