/*
 * Remembers the chosen version of each season in the host's preferences, one entry per season,
 * with the media id and the season number in the key.
 */
import { forgetKeys } from '../../app/forget-keys';
import type { TitleKey } from '../../database/library/title-key';
import { host } from '../../host/current';

const KEY = 'season_version_';

/** Which version of a season the user has chosen, by the path of its row. */
export const seasonVersions = {
  async read(title: TitleKey): Promise<Map<number, string>> {
    const { preferences } = host();
    const prefix = prefixOf(title);
    const keys = await preferences.keys(prefix);
    if (keys.length === 0) return new Map();
    const stored = Object.entries(await preferences.getMany(keys));
    // The season is what follows the prefix: `season_version_7_2` read for title 7 gives season 2.
    return new Map(stored.map(([key, path]) => [Number(key.slice(prefix.length)), `${path}`]));
  },

  save: (title: TitleKey, season: number, path: string): Promise<void> =>
    host().preferences.set(prefixOf(title) + season, path),

  forgetAll: () => forgetKeys(KEY),
};

function prefixOf({ mediaId }: TitleKey): string {
  // The closing underscore keeps title 7 from also matching the keys of title 70.
  return `${KEY}${mediaId}_`;
}
