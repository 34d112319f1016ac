import type { LastWords } from './last-words';
import type { Phone } from './phones';

/** By the names that `LastWords` has for them, what a phone shows; what is missing is not so. */
export type ShownThings = ReadonlyMap<string, unknown>;

export async function shownOn({ database }: Phone): Promise<ShownThings> {
  const rows = await database.connection.query<{ thing: string; value: string | number }>(`
    SELECT 'kept ' || path AS thing, 1 AS value FROM scraper_media WHERE mediaId > 0
    UNION ALL SELECT 'title ' || path, coalesce(title, name) FROM scraper_media WHERE mediaId > 0
    UNION ALL SELECT 'heart ' || mediaPath, 1 FROM scraper_media_favorites
    UNION ALL SELECT 'song ' || mediaPath, 1 FROM scraper_music_favorites
    UNION ALL SELECT 'position ' || mediaPath, watchDuration FROM scraper_media_history
    UNION ALL SELECT 'name ' || id, name FROM smb_connections`);
  return new Map(rows.map(({ thing, value }) => [thing, value === 1 ? true : value]));
}

/** Of what is said about a film that the phone does not have. */
export function isFilmMissing(thing: string, shown: ShownThings): boolean {
  const film = thing.replace(/^(heart|position|title) /, 'kept ');
  return film !== thing && !shown.has(film);
}

/** Where phones differ from what the user has said, or from each other. */
export function differences(phones: readonly ShownThings[], wishes: LastWords): string[] {
  const things = new Set([...wishes.things, ...phones.flatMap((shown) => [...shown.keys()])]);
  return [...things].sort().flatMap((thing) => {
    if (thing.startsWith('folder ') || phones.some((shown) => isFilmMissing(thing, shown)))
      return [];
    const values = phones.map((shown) => shown.get(thing) ?? false);
    const isSame = values.every((value) => value === values[0]);
    const expected = wishes.expected(thing);
    if (isSame && (expected?.includes(values[0]) ?? true)) return [];
    const must = expected ? `, must be ${expected.join(' or ')}` : '';
    return [`${thing}: ${isSame ? values[0] : values.join(', ')}${must}`];
  });
}
