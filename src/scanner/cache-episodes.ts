/*
 * Turns the entries of one folder into numbered episodes and saves them season by season. The
 * driver's scan.episode picks the usable entries, the parser reads season and episode from all the
 * names together, and the files are then grouped by season. Log lines report each outcome, and an
 * error ends the work with a log line instead of reaching the caller.
 */
import { type Episode, episodeOfFile } from '../backend/episodes';
import { FileSortingUtils } from '../base/file-sorting-utils';
import { runGivingWay } from '../base/give-way';
import { groupBy } from '../base/group-by';
import { errorText } from '../base/mask-secrets';
import type { EpisodeCacheHelper } from '../episodes/episode-cache-helper';
import { logcatd } from '../host/log';
import { EpisodeSeasonParser } from '../recognition/episode-season-parser';
import type { SourceDriver, SourceEntry } from '../sources/source-driver';

const DEFAULT_SEASON = 1;

/**
 * Numbers the files of a series folder by their names and keeps them as its episodes, for sources
 * that ask for it. What fails here does not keep the series out of the library.
 */
export async function cacheEpisodes(
  cache: Pick<EpisodeCacheHelper, 'saveEpisodeCache'>,
  { type, scan }: SourceDriver,
  entries: readonly SourceEntry[],
  key: string,
): Promise<void> {
  if (!scan.episode) return;
  const say = (text: string) => logcatd(`${scan.log.name}: ${text}`);
  try {
    const files = entries
      .flatMap((entry) => {
        const file = scan.episode!(entry);
        return file && entry.name !== '' ? { ...file, name: entry.name } : [];
      })
      .sort((one, other) => FileSortingUtils.naturalCompare(one.name, other.name));
    if (files.length === 0) return say(`No video files found for caching episodes: ${key}`);

    const names = files.map(({ name }) => name);
    const numbers = await runGivingWay(EpisodeSeasonParser.extractInSteps(names, DEFAULT_SEASON));
    // Numbers and files are joined by position, so files must not be sorted or filtered again
    // after names was taken from it, or episodes would get the numbers of other files.
    const numbered = files.map((file, index) => ({ ...file, ...numbers[index]! }));
    const seasons = groupBy(numbered, ({ season }) => season);
    for (const [seasonNumber, found] of seasons) {
      // A file numbered 0 or lower is left out, and a season with no file left is skipped, so no
      // empty season is saved.
      const episodes = found.filter(({ episode }) => episode > 0).map(toEpisode);
      if (episodes.length === 0) continue;
      const season = { path: key, seasonNumber, scraperType: type };
      // Both lists are the same, since each episode here was made from a file in the folder.
      await cache.saveEpisodeCache(
        { ...season, connectionId: null, mediaId: null },
        { allEpisodes: episodes, availableEpisodes: episodes },
      );
      say(`Cached ${episodes.length} episodes for season ${seasonNumber} at path: ${key}`);
    }
    say(`Successfully cached episodes for ${seasons.size} seasons at path: ${key}`);
  } catch (error) {
    say(`Error building and caching episodes for ${key}: ${errorText(error)}`);
  }
}

interface NumberedFile {
  name: string;
  thirdPartId: string;
  duration: number;
  season: number;
  episode: number;
}

/**
 * Renames season and episode to the field names that episodeOfFile takes and passes the rest on as
 * it is.
 */
function toEpisode({ season, episode, ...file }: NumberedFile): Episode {
  return episodeOfFile({ ...file, seasonNumber: season, episodeNumber: episode });
}
