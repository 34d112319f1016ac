import type { Phone } from './phones';

/** What a phone says of each thing, under the same names as `LastWords`; what is missing is not so. */
export async function shownOn({ database }: Phone): Promise<Map<string, unknown>> {
  const rows = await database.connection.query<{ thing: string; value: string | number }>(`
    SELECT 'kept ' || path AS thing, 1 AS value FROM scraper_media WHERE mediaId > 0
    UNION ALL SELECT 'title ' || path, coalesce(title, name) FROM scraper_media WHERE mediaId > 0
    UNION ALL SELECT 'heart ' || mediaPath, 1 FROM scraper_media_favorites
    UNION ALL SELECT 'heart ' || mediaPath, 1 FROM scraper_music_favorites
    UNION ALL SELECT 'position ' || mediaPath, watchDuration FROM scraper_media_history
    UNION ALL SELECT 'name ' || id, name FROM smb_connections`);
  return new Map(rows.map(({ thing, value }) => [thing, value === 1 ? true : value]));
}

/** Where phones differ from what must be true, and from each other; each thing once. */
export function differences(
  phones: readonly ReadonlyMap<string, unknown>[],
  expected: ReadonlyMap<string, readonly unknown[]>,
): string[] {
  const things = new Set([...expected.keys(), ...phones.flatMap((shown) => [...shown.keys()])]);
  const isOnPhones = (thing: string) => {
    const film = thing.replace(/^(heart|position|title) /, 'kept ');
    return !expected.has(film) || phones.every((shown) => shown.has(film));
  };
  return [...things].sort().flatMap((thing) => {
    const values = phones.map((shown) => shown.get(thing) ?? false);
    const wanted = expected.get(thing);
    const isSame = values.every((value) => value === values[0]);
    if (isSame && (!wanted || !isOnPhones(thing) || wanted.includes(values[0]))) return [];
    const must = wanted ? `, must be ${wanted.join(' or ')}` : '';
    return [`${thing}: ${isSame ? values[0] : values.join(', ')}${must}`];
  });
}
