/*
 * Turns the user's section configuration and the loaded content into the list of rows that the
 * home tab draws. Each enabled key is looked up in `builders`, whose functions return an array of
 * zero or one section, or several for the media servers; flattening these drops the empty ones and
 * keeps the configured order. The film series have two keys and are handled apart. The functions
 * hold no state, so the result depends on the arguments and the genre table.
 */
import type { HomeSectionConfig } from '../../app/home-section-config';
import type { Route } from '../../app/route';
import type { UserCollectionDetailVo } from '../../backend/collections';
import type { BelongsCollection } from '../../backend/title-lookup';
import type { HistoryWithMedia } from '../../database/history/history-operations';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import type { ServerLibrary } from '../../media-servers/server-libraries';
import {
  CollectionListRoute,
  EmbyShowRoute,
  HistoryRoute,
  ListContentRoute,
  UserCollectionListRoute,
} from '../../routes/routes';
import { genreDetails } from '../genres';
import { type LibraryGroups, mediaOfGenres } from './library-groups';
import type { ServerRow } from './server-rows';

/**
 * The most titles a media row carries; its `count` still tells the full number. With 37 films the
 * row has 10 items and a count of 37.
 */
const ROW = 10;

/** What the sections are filled from. */
export interface HomeContent {
  groups: LibraryGroups;
  history: readonly HistoryWithMedia[];
  /**
   * The header shows this number, so `history` need not hold every row.
   */
  historyTotal: number;
  collections: readonly UserCollectionDetailVo[];
  servers: readonly ServerRow[];
}

export interface GenreCell {
  name: string;
  image: string;
  count: number;
  route: Route;
}

/** A section with its header: its title, how much there is, and where "全部" leads. */
interface Row<Kind extends string, Item> {
  /**
   * Tells the members of the union apart, so a check of `kind` also settles the type of `items`.
   */
  kind: Kind;
  key: string;
  title: string;
  count: number;
  all: Route;
  items: readonly Item[];
}
export type HomeRow =
  | Row<'history', HistoryWithMedia>
  | Row<'media', ScraperMediaEntity>
  | Row<'collections', UserCollectionDetailVo>
  | Row<'series', BelongsCollection>
  | (Row<'server', ServerLibrary> & { server: ServerRow });
export type HomeSection = HomeRow | { kind: 'genres'; key: string; cells: readonly GenreCell[] };

/** The sections that are switched on and have something to show, in the user's order. */
export function buildSections(
  config: readonly HomeSectionConfig[],
  content: HomeContent,
): HomeSection[] {
  // The order of `config` is taken as given; nothing is sorted here.
  const enabled = config.filter((section) => section.enabled);
  // Two keys stand for the film series; the first of them shows the row.
  const seriesKey = enabled.find(({ key }) => key === 'movie_series' || key === 'tv_series')?.key;
  // The second series key has no entry in `builders`, nor has an unknown key, and both give no
  // section.
  return enabled.flatMap(({ key }) =>
    key === seriesKey ? seriesRow(content) : (builders[key]?.(content) ?? []),
  );
}

/**
 * One section for each server, leaving out those without libraries. The key joins service type and
 * id, as an id is unique only within one kind of server.
 */
export function serverSections(servers: readonly ServerRow[]): HomeSection[] {
  return servers
    .filter(({ libraries }) => libraries.length > 0)
    .map((server) => ({
      kind: 'server',
      key: `server-${server.serviceType}-${server.connection.id}`,
      title: server.connection.name,
      count: server.libraries.length,
      all: EmbyShowRoute({
        connectionId: server.connection.id ?? '',
        serviceType: server.serviceType,
      }),
      items: server.libraries,
      server,
    }));
}

/**
 * The keys are those of the stored section configuration, so renaming one here would make its
 * section vanish for users who have it saved.
 */
const builders: Record<string, (content: HomeContent) => HomeSection[]> = {
  recently_played: ({ history, historyTotal }) =>
    filled({
      kind: 'history',
      key: 'history',
      title: '全部历史',
      count: historyTotal,
      all: HistoryRoute(),
      items: history,
    }),
  movies: ({ groups }) => typeRow('movie', '电影', groups.movies),
  tv_shows: ({ groups }) => typeRow('tv', '剧集', groups.tvShows),
  other: ({ groups }) => typeRow('unknown', '其他', groups.others),
  anime: ({ groups }) => genreRow(groups, '动漫', [16]),
  documentary: ({ groups }) => genreRow(groups, '纪录片', [99]),
  music: ({ groups }) => genreRow(groups, '音乐', [10402]),
  variety: ({ groups }) => genreRow(groups, '综艺', [10767, 10764]),
  emby: ({ servers }) => serverSections(servers),
  categories: ({ groups }) => [{ kind: 'genres', key: 'genres', cells: genreCells(groups) }],
  collection({ collections }) {
    // A collection without titles, or with a status other than 1, counts neither in the row nor in
    // its number.
    const shown = collections.filter(({ status, mediaList }) => status === 1 && mediaList?.length);
    return filled({
      kind: 'collections',
      key: 'collections',
      title: '合集',
      count: shown.length,
      all: UserCollectionListRoute(),
      items: shown,
    });
  },
};

function filled(row: HomeRow): HomeSection[] {
  return row.items.length > 0 ? [row] : [];
}

function mediaRow(title: string, media: readonly ScraperMediaEntity[], all: Route) {
  const items = media.slice(0, ROW);
  return filled({ kind: 'media', key: `media-${title}`, title, count: media.length, all, items });
}

function typeRow(mediaType: string, title: string, media: readonly ScraperMediaEntity[]) {
  return mediaRow(title, media, ListContentRoute({ mediaType, title }));
}

function genreRow(groups: LibraryGroups, title: string, ids: number[]): HomeSection[] {
  // The groups are searched by genre name, so ids are translated first; an id without details adds
  // no name.
  const names = ids.flatMap((id) => genreDetails.get(id)?.name ?? []);
  // A single id goes into the route as `genreId`, several as `genreIds`.
  const which = ids.length === 1 ? { genreId: ids[0]! } : { genreIds: ids };
  const all = ListContentRoute({ mediaType: 'all', title, ...which });
  return mediaRow(title, mediaOfGenres(groups, names), all);
}

function seriesRow({ groups: { series, seriesMembers } }: HomeContent): HomeSection[] {
  return filled({
    kind: 'series',
    key: 'series',
    title: '系列',
    count: series.length,
    all: CollectionListRoute({
      belongsToCollectionList: [...series],
      belongsToCollectionMap: new Map(seriesMembers),
    }),
    items: series,
  });
}

function genreCells({ genres }: LibraryGroups): GenreCell[] {
  // The table is keyed by id but the groups by name, so it is turned round to find the id for the
  // route.
  const details = new Map([...genreDetails].map(([id, genre]) => [genre.name, { id, ...genre }]));
  return [...genres].flatMap(([name, media]) => {
    const genre = details.get(name);
    // A genre of the library that the table does not know gets no cell.
    if (!genre) return [];
    const route = ListContentRoute({ mediaType: 'all', title: name, genreId: genre.id });
    return { name, image: genre.image, count: media.length, route };
  });
}
