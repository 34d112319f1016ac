/** A title of the backend. The type belongs to it: film 1399 and series 1399 are two. */
export interface TitleKey {
  readonly mediaType: string;
  readonly mediaId: number;
}

interface Titled {
  readonly mediaId: number | null;
  readonly mediaType: string | null;
}

/** Null for a file without a match: it has no title in common with others. */
export function titleKeyOf({ mediaType, mediaId }: Titled): TitleKey | null {
  return mediaType && mediaId !== null && mediaId > 0 ? { mediaType, mediaId } : null;
}

/** The same as one text, for maps and sets. */
export function mediaKey({ mediaId, mediaType }: Titled): string {
  return `${mediaId}_${mediaType ?? ''}`;
}
