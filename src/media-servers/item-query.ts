export type ListedType = 'Movie' | 'Series';

/** One page of a library's list. */
export interface ItemQuery {
  /** Counted from 0; a page holds 100 items. */
  readonly page: number;
  readonly parentId: string;
  /** Joined by commas; empty for all. */
  readonly genreIds: string;
  readonly includeItemTypes: ListedType;
  readonly sortBy: string;
  readonly sortOrder: 'Ascending' | 'Descending';
  readonly filters: string;
  /** Joined by commas; the question is sent without them when there are none. */
  readonly years?: string;
}

export const PAGE_SIZE = 100;

export const ItemQuery = {
  normal: ({
    mediaType,
    ...query
  }: Omit<ItemQuery, 'includeItemTypes'> & { mediaType: string }) => ({
    ...query,
    includeItemTypes: listedType(mediaType),
  }),

  favorites: (mediaType: string): ItemQuery => ({
    page: 0,
    parentId: '',
    genreIds: '',
    includeItemTypes: listedType(mediaType),
    sortBy: 'SortName',
    sortOrder: 'Ascending',
    filters: 'IsFavorite',
  }),
};

function listedType(mediaType: string): ListedType {
  return mediaType === 'movie' ? 'Movie' : 'Series';
}
