import { type Pause, runGivingWay } from '../../base/give-way';
import { KnownOrders } from '../../base/known-orders';
import { sortInSteps } from '../../base/sort-in-steps';
import { mapInSteps } from '../../base/steps';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { listSortTitle } from '../../database/library/title-names';
import { titleOrder } from './title-order';

type Rows = readonly ScraperMediaEntity[];
/** Numbers by which rows are put in order. */
type Ranks = (rows: Rows, pause: Pause) => Promise<readonly number[]>;

const by =
  (rank: (media: ScraperMediaEntity) => number): Ranks =>
  (rows, pause) =>
    runGivingWay(mapInSteps(rows, rank), pause);

const added = by(({ createdAt }) => createdAt ?? 0);
const released = by((media) => dateRank(releaseDateOf(media)));
const score = by(({ voteAverage }) => voteAverage ?? 0);
const title: Ranks = async (rows, pause) => {
  const titles = await runGivingWay(mapInSteps(rows, listSortTitle), pause);
  const places = await titleOrder.placesOf(titles, pause);
  return runGivingWay(
    mapInSteps(titles, (one) => places.get(one)!),
    pause,
  );
};

/** The orders of every library list. (The collections' orders place undated titles differently.) */
export const listSortOrders = [
  { key: 'added_desc', label: '入库顺序(后-前)', ranks: added, sign: -1 },
  { key: 'added_asc', label: '入库顺序(前-后)', ranks: added, sign: 1 },
  { key: 'year_desc', label: '上映年份(新-旧)', ranks: released, sign: -1 },
  { key: 'year_asc', label: '上映年份(旧-新)', ranks: released, sign: 1 },
  { key: 'title_az', label: '按标题(A-Z)', ranks: title, sign: 1 },
  { key: 'title_za', label: '按标题(Z-A)', ranks: title, sign: -1 },
  { key: 'score_desc', label: '按评分(高-低)', ranks: score, sign: -1 },
  { key: 'score_asc', label: '按评分(低-高)', ranks: score, sign: 1 },
] as const;

export type ListOrder = (typeof listSortOrders)[number]['key'];

/** Where in the library the first title of an order stands, the second, and so on. */
type Places = readonly number[];

const orders = new KnownOrders(async (library: Rows, key: string, pause): Promise<Places> => {
  const places = Array.from(library.keys());
  const order = listSortOrders.find((one) => one.key === key);
  if (!order) return places;
  const ranks = await order.ranks(library, pause);
  return runGivingWay(
    sortInSteps(places, (place) => order.sign * ranks[place]!),
    pause,
  );
});

/** The titles in one of the orders, without those that do not pass; an unknown order changes nothing. */
export async function inOrder(
  library: Rows,
  key: string,
  passes: Uint8Array | null = null,
): Promise<Rows> {
  const places = await orders.get(library, key);
  const left = passes ? places.filter((place) => passes[place] === 1) : places;
  return left.map((place) => library[place]!);
}

export const prepareOrders = (library: Rows) =>
  orders.prepare(
    library,
    listSortOrders.map(({ key }) => key),
  );

export function releaseDateOf(media: ScraperMediaEntity): string | null {
  return media.mediaType === 'movie' ? media.releaseDate : media.firstAirDate;
}

/** Whole libraries share a few thousand dates, so each is read once. */
const knownDates = new Map<string, number>();

/** Year, month and day as one number; what is missing or no number counts as 0. */
function dateRank(date: string | null): number {
  if (!date) return -1;
  let rank = knownDates.get(date);
  if (rank === undefined) {
    const [year = 0, month = 0, day = 0] = date.split('-').map((part) => Number(part) || 0);
    rank = (year * 100 + month) * 100 + day;
    knownDates.set(date, rank);
  }
  return rank;
}
