import type { HistoryWithMedia } from '../../database/history/history-operations';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { mediaKey } from '../../database/library/title-key';

type Rows = readonly ScraperMediaEntity[];

const SLIDES = 5;

export interface CarouselSources {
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
    return preferred(
      candidates,
      latest.flatMap(({ media }) => media ?? []),
    );
  }
  if (mode === '我的收藏') return preferred(candidates, await sources.getFavoriteMedia());
  return randomChoice(candidates, shown);
}

/** Those of the wanted titles that are candidates, in the wanted order; then the newest others. */
function preferred(candidates: Rows, wanted: Rows): Rows {
  const byTitle = new Map(candidates.map((media) => [mediaKey(media), media]));
  const chosen = new Set<ScraperMediaEntity>();
  for (const media of wanted) {
    const candidate = byTitle.get(mediaKey(media));
    if (candidate) chosen.add(candidate);
    if (chosen.size === SLIDES) return [...chosen];
  }
  const others = candidates.filter((media) => !chosen.has(media));
  return [...chosen, ...newest(others, SLIDES - chosen.size)];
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
  const chosen = new Set(stillThere(shown, candidates));
  while (chosen.size < SLIDES) {
    chosen.add(candidates[Math.floor(Math.random() * candidates.length)]!);
  }
  return [...chosen];
}

/** The same titles in a library that was read again. It may be large: one look must do. */
function stillThere(shown: Rows, candidates: Rows): Rows {
  const ids = new Set(shown.map((media) => media.mediaId));
  const found = candidates.filter((media) => ids.has(media.mediaId));
  const byTitle = new Map(found.map((media) => [mediaKey(media), media]));
  return shown.flatMap((media) => byTitle.get(mediaKey(media)) ?? []);
}
