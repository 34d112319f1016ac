import type { Episode } from '../backend/episodes';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { inTime } from '../base/in-time';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import type { SeasonOfTitle } from '../database/episodes/episode-daos';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { titleKeyOf } from '../database/library/title-key';
import { logcatd } from '../host/log';
import { type ListingPage, type SourceDriver, SourceError } from '../sources/source-driver';
import { readWholeFolder } from '../sources/whole-folder';
import type { EpisodeCacheHelper, SeasonPlace } from './episode-cache-helper';
import { type EpisodeFile, inOrder, matchEpisodes } from './match-episodes';
import { createSingleEpisodeFromPath, isSingleEpisodeTV } from './single-files';

interface SeasonServices {
  readonly api: Pick<VelmoraApiService, 'getSeriesMediaInfo'>;
  readonly repository: Pick<DatabaseRepository, 'getScraperMediaByMediaId'>;
  readonly findSource: (type: string | null) => SourceDriver | null;
  readonly cache: EpisodeCacheHelper;
}

export interface FoundEpisodes {
  readonly episodes: Episode[];
  /** The seasons of which the names in the folder tell, also others than the one asked for. */
  readonly seasons: readonly number[];
  /** The source could not be asked, so there may be files. */
  readonly isUnreachable: boolean;
}

export const BEGINNING = 50;

/** The files can be played without their names: nobody waits longer for the backend, in milliseconds. */
const PATIENCE = 5000;

/**
 * The files of one season, for whoever shows, plays or downloads them. The season is told by its
 * library row: the folder, and the season that is meant of it.
 */
export class SeasonFiles {
  #ahead: { path: string; seasonNumber: number; episodes: Promise<Episode[]> } | null = null;

  constructor(private readonly services: SeasonServices) {}

  /** As they were found last; none when nobody has looked for them yet. */
  async kept(row: ScraperMediaEntity): Promise<Episode[]> {
    if (isSingleEpisodeTV(row)) return this.#singleFiles(row);
    return this.#withWholeIds(row, await this.services.cache.getListedEpisodes(placeOf(row)));
  }

  /** The same, but not more than `BEGINNING`: a page can show them while it reads a long list. */
  async keptBeginning(row: ScraperMediaEntity): Promise<Episode[]> {
    if (isSingleEpisodeTV(row)) return this.#singleFiles(row);
    const { path, seasonNumber, mediaId } = placeOf(row);
    const ahead = this.#ahead;
    this.#ahead = null;
    const isAhead = ahead?.path === path && ahead.seasonNumber === seasonNumber;
    const season = { path, seasonNumber, mediaId };
    return this.#withWholeIds(row, await (isAhead ? ahead.episodes : this.#beginningOf(season)));
  }

  #beginningOf(season: SeasonOfTitle): Promise<Episode[]> {
    return this.services.cache.getListedEpisodes(season, { limit: BEGINNING });
  }

  #withWholeIds(row: ScraperMediaEntity, episodes: Episode[]): Episode[] {
    const wholeId = this.services.findSource(row.scraperType)?.wholeFileId;
    if (!wholeId) return episodes;
    return episodes.map((episode) => ({
      ...episode,
      thirdPartId: episode.thirdPartId && wholeId(episode.thirdPartId, row.thirdPartId),
    }));
  }

  /** Asks the source and the backend, and keeps what they say. Never fails. */
  async find(row: ScraperMediaEntity): Promise<FoundEpisodes> {
    if (isSingleEpisodeTV(row)) return found(await this.#singleFiles(row));
    const source = this.services.findSource(row.scraperType);
    if (!source || row.thirdPartId === null) return found([]);
    try {
      const [known, { files, isCutShort }] = await Promise.all([
        this.#known(row),
        listVideos(source, row),
      ]);
      const { episodes, seasons } = await matchEpisodes(files, known, seasonOf(row));
      const allEpisodes = known.length > 0 ? known : episodes;
      const both = { allEpisodes, availableEpisodes: episodes };
      const saved = this.services.cache.saveEpisodeCache(placeOf(row), both);
      if (!isCutShort) return { episodes, seasons, isUnreachable: false };
      // What is kept holds these, and those that the source has told before.
      await saved;
      const kept = await this.kept(row);
      return { episodes: kept.length > 0 ? kept : episodes, seasons, isUnreachable: false };
    } catch (error) {
      logcatd(`findEpisodes: ${errorText(error)}`);
      const isGone = error instanceof SourceError && error.kind === 'missing';
      return { ...found([]), isUnreachable: !isGone };
    }
  }

  isOld(row: ScraperMediaEntity): Promise<boolean> {
    return this.services.cache.isCacheExpired(placeOf(row));
  }

  /**
   * What was ever found of a series: seasons and the folders in which they were seen. Who asks wants
   * to show the first one, so its episodes are on their way already.
   */
  async keptSeasons(mediaId: number): Promise<{ path: string; seasonNumber: number }[]> {
    const seasons = await this.services.cache.getCacheSeasonsByMediaId(mediaId);
    const first = seasons.find(({ seasonNumber }) => seasonNumber >= 1);
    if (first) this.#ahead = { ...first, episodes: this.#beginningOf(first) };
    return seasons;
  }

  /** What the backend tells of the season, or has told before; the files can do without it. */
  async #known(row: ScraperMediaEntity): Promise<Episode[]> {
    const answer = this.#askBackend(row).catch(() => []);
    const told = await inTime(answer, PATIENCE, []);
    if (told.length > 0) return told;
    const kept = await this.services.cache.getEpisodeCache(placeOf(row));
    // Episodes of which only a file is known have no id.
    return (kept?.allEpisodes ?? []).filter(({ id }) => id !== null);
  }

  async #askBackend(row: ScraperMediaEntity): Promise<Episode[]> {
    const title = titleKeyOf(row);
    if (!title || row.sourceType === 'douban') return [];
    const season = { id: title.mediaId, seasonNumber: seasonOf(row) };
    const answer = await this.services.api.getSeriesMediaInfo(season);
    return answer.data.data?.episodes ?? [];
  }

  /** Files that came into the library one by one are a season together. */
  async #singleFiles(row: ScraperMediaEntity): Promise<Episode[]> {
    const title = titleKeyOf(row);
    const { repository } = this.services;
    const rows = title
      ? await repository.getScraperMediaByMediaId(title.mediaId, title.mediaType)
      : [];
    const season = rows.filter(
      (other) =>
        isSingleEpisodeTV(other) &&
        seasonOf(other) === seasonOf(row) &&
        other.scraperType === row.scraperType &&
        (other.connectionId ?? '') === (row.connectionId ?? ''),
    );
    const own = season.find(({ path }) => path === row.path) ?? row;
    // Of two copies of an episode the chosen one counts.
    const episodes = [...season, own].map(createSingleEpisodeFromPath);
    const byNumber = new Map(episodes.map((episode) => [episode.episodeNumber, episode]));
    return inOrder([...byNumber.values()]);
  }
}

function found(episodes: Episode[]): FoundEpisodes {
  return { episodes, seasons: [], isUnreachable: false };
}

export function seasonOf({ season }: Pick<ScraperMediaEntity, 'season'>): number {
  return season ?? 1;
}

function placeOf(row: ScraperMediaEntity): SeasonPlace {
  const { path, scraperType, connectionId, mediaId } = row;
  return { path, seasonNumber: seasonOf(row), scraperType, connectionId, mediaId };
}

async function listVideos(
  source: SourceDriver,
  row: ScraperMediaEntity,
): Promise<{ files: EpisodeFile[]; isCutShort: boolean }> {
  let isCutShort = false;
  const onPage = (page: ListingPage) => {
    isCutShort ||= page.isCutShort ?? false;
  };
  const folder = { connectionId: row.connectionId ?? '', thirdPartId: row.thirdPartId };
  const entries = await readWholeFolder(source, folder, { purpose: 'episodes', onPage });
  const files = entries
    .filter(({ isVideo }) => isVideo)
    .map((entry) => ({
      name: entry.name,
      thirdPartId: entry.thirdPartId,
      duration: source.scan.episode?.(entry)?.duration ?? null,
    }));
  return { files, isCutShort };
}
