import { groupBy } from '../../base/group-by';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { seasonOf } from '../../episodes/season-files';
import { isSingleEpisodeTV } from '../../episodes/single-files';
import { fileKey } from '../file/film-versions';

/**
 * The library rows that hold a season, by its number: the lowest season first. Each of them is a
 * version; there is at least one.
 */
export type Seasons = ReadonlyMap<number, readonly ScraperMediaEntity[]>;

/** `rows` are all of the title. Folders come before single files, and the opened file before others. */
export function planSeasons(
  opened: ScraperMediaEntity,
  rows: readonly ScraperMediaEntity[],
): Seasons {
  const placed = rows.filter(({ season }) => season !== null && season >= 0);
  const folders = withoutCopies(placed.filter((row) => !isSingleEpisodeTV(row)));
  const seasons = groupBy(folders, seasonOf);
  const isOpened = ({ path }: ScraperMediaEntity) => path === opened.path;
  const files = placed.filter(isSingleEpisodeTV);
  for (const file of [...files.filter(isOpened), ...files]) {
    if (!seasons.has(seasonOf(file))) seasons.set(seasonOf(file), [file]);
  }
  if (seasons.size === 0) seasons.set(seasonOf(opened), [opened]);
  return inOrder(seasons);
}

/** A folder may be in the library twice; rows that do not say where they lie all stay. */
function withoutCopies(rows: readonly ScraperMediaEntity[]): ScraperMediaEntity[] {
  const seen = new Set<string>();
  return rows.filter((row) => {
    const file = fileKey(row);
    const key = `${row.season} ${file}`;
    return file === '' || (!seen.has(key) && seen.add(key));
  });
}

function inOrder(seasons: Seasons): Seasons {
  const byPath = (one: ScraperMediaEntity, other: ScraperMediaEntity) =>
    one.path < other.path ? -1 : one.path > other.path ? 1 : 0;
  return new Map(
    [...seasons]
      .sort(([one], [other]) => one - other)
      .map(([number, versions]) => [number, versions.toSorted(byPath)]),
  );
}

/** A season of which the library has no row was seen in the folder of another one. */
interface SeenSeason {
  readonly number: number;
  readonly folder: ScraperMediaEntity;
}

/** The same seasons when none of the others is new. */
export function withSeenSeasons(seasons: Seasons, seen: readonly SeenSeason[]): Seasons {
  const news = seen.filter(({ number }) => !seasons.has(number));
  if (news.length === 0) return seasons;
  const added = groupBy(news, ({ number }) => number);
  return inOrder(
    new Map([
      ...seasons,
      ...[...added].map(
        ([number, [first]]) => [number, [seasonIn(first!.folder, number)]] as const,
      ),
    ]),
  );
}

function seasonIn(folder: ScraperMediaEntity, season: number): ScraperMediaEntity {
  const { path, overview, title, name, mediaType, mediaId, posterSrc, backdropSrc } = folder;
  const { thirdPartId, scraperType, connectionId } = folder;
  return ScraperMediaEntity.create({
    ...{ path, overview, title, name, mediaType, mediaId, posterSrc, backdropSrc },
    ...{ thirdPartId, scraperType, connectionId },
    season,
    seasonId: (mediaId ?? 0) * 1000 + season,
    seasonName: `第${season}季`,
  });
}

/** Specials are shown first only when there is nothing else. */
export function firstSeason(seasons: Seasons): number {
  const numbers = [...seasons.keys()];
  return numbers.find((number) => number >= 1) ?? numbers[0] ?? 1;
}

export function getSeasonName(row: Pick<ScraperMediaEntity, 'season' | 'seasonName'>): string {
  const season = seasonOf(row);
  const name = row.seasonName || `第${season}季`;
  return name === '第0季' ? '特别篇' : name;
}
