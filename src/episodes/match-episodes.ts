import { type Episode, episodeOfFile } from '../backend/episodes';
import { FileSortingUtils } from '../base/file-sorting-utils';
import { runGivingWay } from '../base/give-way';
import { EpisodeSeasonParser } from '../recognition/episode-season-parser';

/** A video in the folder of a series. */
export interface EpisodeFile {
  readonly name: string;
  readonly thirdPartId: string;
  /** In seconds; null when the source does not tell. */
  readonly duration: number | null;
}

interface FolderEpisodes {
  /** Those of the season that was asked for, the first one first. */
  readonly episodes: Episode[];
  /** The seasons of which the folder's names tell. */
  readonly seasons: readonly number[];
}

/**
 * The names of the files tell which episode each one is; names without a season count for this one.
 * `known` are the backend's episodes of the season, which give them their names and pictures.
 */
export async function matchEpisodes(
  files: readonly EpisodeFile[],
  known: readonly Episode[],
  season: number,
): Promise<FolderEpisodes> {
  const names = files.map(({ name }) => name);
  const numbers = await runGivingWay(EpisodeSeasonParser.extractInSteps(names, season));
  const seasons = [...new Set(numbers.map((number) => number.season))];
  const byNumber = new Map(known.toReversed().map((episode) => [episode.episodeNumber, episode]));
  const episodes = files.flatMap((file, index) => {
    const { season: seasonNumber, episode: episodeNumber } = numbers[index]!;
    if (seasonNumber !== season || episodeNumber <= 0) return [];
    const same = byNumber.get(episodeNumber) ?? episodeOfFile({ episodeNumber });
    return [withFile(same, file, season)];
  });
  // Names that tell this season from others are to be trusted.
  const isMixed = seasons.length > 1 && seasons.includes(season);
  const isUnnumbered = season > 0 && episodes.length <= 1 && files.length > 1 && !isMixed;
  if (isUnnumbered && known.length > 0) return { episodes: pair(files, known, season), seasons };
  return { episodes: inOrder(episodes), seasons };
}

/** Files without usable numbers stand in the order of the episodes. */
function pair(files: readonly EpisodeFile[], known: readonly Episode[], season: number) {
  const sorted = files.toSorted((one, other) =>
    FileSortingUtils.naturalCompare(one.name, other.name),
  );
  return known
    .slice(0, sorted.length)
    .map((episode, index) => withFile(episode, sorted[index]!, season));
}

function withFile(episode: Episode, file: EpisodeFile, seasonNumber: number): Episode {
  const { thirdPartId, duration } = file;
  return { ...episode, seasonNumber, thirdPartId, duration };
}

export function inOrder(episodes: Episode[]): Episode[] {
  const place = ({ episodeNumber }: Episode) => episodeNumber ?? Number.MAX_SAFE_INTEGER;
  return episodes.sort((one, other) => place(one) - place(other));
}
