/*
 * Derives the short texts of a card from a library row and cuts a title into styled runs. The
 * subtitle falls back on the year; the runs depend on their arguments alone.
 */
import type { CSSProperties } from 'react';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';

export function cardYear({ mediaType, releaseDate, firstAirDate }: ScraperMediaEntity): string {
  // The fallback covers null and undefined; an empty releaseDate stays and gives an empty year.
  const date = mediaType === 'movie' ? (releaseDate ?? firstAirDate) : firstAirDate;
  return date?.split('-')[0] ?? '';
}

/** A series says how many seasons it has, anything else its year. */
export function cardSubtitle(media: ScraperMediaEntity): string {
  const { totalSeasons } = media;
  // The season count decides, not mediaType; null and 0 lead to the year.
  return totalSeasons && totalSeasons >= 1 ? `共${totalSeasons}季` : cardYear(media);
}

interface TextRun {
  text: string;
  style: CSSProperties;
}

/** Cuts a text into runs, so that the characters at the given positions stand out. */
export function buildHighlightSpans(
  text: string,
  positions: readonly number[] | null | undefined,
  baseStyle: CSSProperties,
  highlightColor: string,
): TextRun[] {
  // The set swallows duplicates: [0, 1, 1] marks two characters.
  const marked = new Set(positions?.filter((position) => position >= 0 && position < text.length));
  if (marked.size === 0) return [{ text, style: baseStyle }];
  const highlight = { ...baseStyle, color: highlightColor, fontWeight: 700 };
  const runs: TextRun[] = [];
  for (let start = 0; start < text.length; ) {
    const isMarked = marked.has(start);
    let end = start + 1;
    // Extends the run while the marking stays the same: ABCD with [1, 3] gives A, B, C, D, with
    // [0, 1] AB and CD.
    while (end < text.length && marked.has(end) === isMarked) end++;
    runs.push({ text: text.slice(start, end), style: isMarked ? highlight : baseStyle });
    start = end;
  }
  return runs;
}
