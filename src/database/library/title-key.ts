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

/** Something of each title; in a large library a text for each key would be a lot of garbage. */
export class TitleMap<T> {
  readonly #byType = new Map<string, Map<number, T>>();

  set({ mediaId, mediaType }: Titled, value: T): void {
    if (mediaId === null) return;
    const type = mediaType ?? '';
    const values = this.#byType.get(type) ?? new Map<number, T>();
    this.#byType.set(type, values);
    values.set(mediaId, value);
  }

  get({ mediaId, mediaType }: Titled): T | null {
    if (mediaId === null) return null;
    return this.#byType.get(mediaType ?? '')?.get(mediaId) ?? null;
  }
}
