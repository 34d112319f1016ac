import type { TitleKey } from '../../database/library/title-key';
import { host } from '../../host/current';

/** Which version of a season the user has chosen, by the path of its row. */
export const seasonVersions = {
  async read(title: TitleKey, seasons: Iterable<number>): Promise<Map<number, string>> {
    const paths = new Map<number, string>();
    const read = async (season: number) => {
      const path = await host().preferences.get<string>(keyOf(title, season));
      if (path) paths.set(season, path);
    };
    await Promise.all([...seasons].map(read));
    return paths;
  },

  save: (title: TitleKey, season: number, path: string): Promise<void> =>
    host().preferences.set(keyOf(title, season), path),
};

function keyOf({ mediaId }: TitleKey, season: number): string {
  return `season_version_${mediaId}_${season}`;
}
