/*
 * Defines the orders in which a collection's titles can be shown. Four ascending comparisons are
 * the base, and the descending entries of the table pass the same ones through reversed, so a
 * change to one affects both directions.
 */
import { type Comparison, compareTexts, reversed } from '../../base/compare';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { collectionSortTitle } from '../../database/library/title-names';

type Compare = Comparison<ScraperMediaEntity>;

/**
 * A row without createdAt counts as 0 and so stands among the oldest.
 */
const added: Compare = (one, other) => (one.createdAt ?? 0) - (other.createdAt ?? 0);
const score: Compare = (one, other) => (one.voteAverage ?? 0) - (other.voteAverage ?? 0);
const title: Compare = (one, other) =>
  compareTexts(collectionSortTitle(one), collectionSortTitle(other));

/** What has no date comes last, and with the order turned round first. */
const released: Compare = (one, other) => {
  const [date, otherDate] = [dateOf(one), dateOf(other)];
  // An empty date counts as missing, too. Two undated rows are equal, so a stable sort leaves them
  // as they were.
  if (!date || !otherDate) return date ? -1 : otherDate ? 1 : 0;
  return compareTexts(date, otherDate);
};

/** The orders of one collection. Titles stand by their character codes here. */
export const collectionOrders = [
  { key: 'added_desc', label: '入库顺序(后-前)', compare: reversed(added) },
  { key: 'added_asc', label: '入库顺序(前-后)', compare: added },
  { key: 'year_desc', label: '上映年份(新-旧)', compare: reversed(released) },
  { key: 'year_asc', label: '上映年份(旧-新)', compare: released },
  { key: 'title_az', label: '按标题(A-Z)', compare: title },
  { key: 'title_za', label: '按标题(Z-A)', compare: reversed(title) },
  { key: 'score_desc', label: '按评分(高-低)', compare: reversed(score) },
  { key: 'score_asc', label: '按评分(低-高)', compare: score },
] as const;
/**
 * Follows from the table, whose "as const" keeps the keys literal: a new entry extends this type
 * by itself.
 */
export type CollectionOrder = (typeof collectionOrders)[number]['key'];

function dateOf({ mediaType, releaseDate, firstAirDate }: ScraperMediaEntity): string | null {
  // A film with nothing but a firstAirDate counts as undated here, although cardYear would show
  // that year.
  return mediaType === 'movie' ? releaseDate : firstAirDate;
}
