import type { HistoryWithMedia } from '../../database/history/history-operations';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { hasSlide } from './library-groups';

type Rows = readonly ScraperMediaEntity[];

const SLIDES = 5;

interface CarouselSources {
  /** The library's row of a title. */
  find(title: ScraperMediaEntity): ScraperMediaEntity | null;
  getScraperMediaHistoryWithMedia(): Promise<HistoryWithMedia[]>;
  getFavoriteMedia(): Promise<ScraperMediaEntity[]>;
}

/**
 * The titles of the carousel, by the mode that the user chose. `shown` are those it has now: a random
 * choice keeps them, so that a running scan does not shuffle the slides under the user's eyes.
 */
export async function selectFirst5Media(
  mode: string,
  candidates: Rows,
  shown: Rows,
  sources: CarouselSources,
): Promise<Rows> {
  if (candidates.length === 0) return [];
  if (mode === '最近新增') return newest(candidates, SLIDES);
  if (mode === '最近播放') {
    const history = await sources.getScraperMediaHistoryWithMedia();
    const latest = [...history].sort((a, b) => b.history.watchedAt - a.history.watchedAt);
    const played = latest.flatMap(({ media }) => media ?? []);
    return preferred(inLibrary(played, sources), candidates);
  }
  if (mode === '我的收藏') {
    return preferred(inLibrary(await sources.getFavoriteMedia(), sources), candidates);
  }
  return randomChoice(candidates, inLibrary(shown, sources));
}

/** The titles as the library has them now; without those that it has no more, or no picture of. */
function inLibrary(titles: Rows, { find }: CarouselSources): Rows {
  return titles.flatMap((title) => find(title) ?? []).filter(hasSlide);
}

/** The first of the wanted titles; the newest others fill up. */
function preferred(wanted: Rows, candidates: Rows): Rows {
  return [...new Set([...wanted, ...newest(candidates, SLIDES)])].slice(0, SLIDES);
}

/** Sorting a whole library for a handful of rows would hold up the page. */
function newest(candidates: Rows, count: number): Rows {
  const found: ScraperMediaEntity[] = [];
  const age = (media: ScraperMediaEntity) => -(media.createdAt ?? 0);
  for (const media of candidates) {
    if (found.length === count && age(media) >= age(found.at(-1)!)) continue;
    const place = found.findIndex((other) => age(media) < age(other));
    found.splice(place < 0 ? found.length : place, 0, media);
    found.length = Math.min(found.length, count);
  }
  return found;
}

function randomChoice(candidates: Rows, shown: Rows): Rows {
  if (candidates.length <= SLIDES) return candidates;
  const chosen = new Set(shown);
  while (chosen.size < SLIDES) {
    chosen.add(candidates[Math.floor(Math.random() * candidates.length)]!);
  }
  return [...chosen];
}
