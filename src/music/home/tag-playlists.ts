import { groupBy } from '../../base/group-by';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';

/** These mark favourites, which have a shelf of their own. */
const HEARTS = ['favorite', '收藏', 'like'];

/** Playlists as the songs' own tags name them, for as long as the backend cannot be asked. */
export function tagPlaylists(
  songs: readonly ScraperMusicEntity[],
): ReadonlyMap<string, readonly ScraperMusicEntity[]> {
  const tagged = songs.flatMap((song) => tagsOf(song.tag).map((tag) => ({ tag, song })));
  const named = tagged.filter(({ tag }) => !HEARTS.includes(tag));
  const groups = groupBy(named, ({ tag }) => tag);
  return new Map([...groups].map(([tag, entries]) => [tag, entries.map(({ song }) => song)]));
}

/** A JSON list, or texts with marks between them. */
export function tagsOf(text: string | null): string[] {
  const trimmed = text?.trim() ?? '';
  return (readList(trimmed) ?? trimmed.split(/[,;|]/))
    .map((tag) => String(tag).trim())
    .filter(Boolean);
}

function readList(text: string): unknown[] | null {
  if (!/^\[.*\]$/s.test(text)) return null;
  try {
    const list: unknown = JSON.parse(text);
    return Array.isArray(list) ? list : null;
  } catch {
    return null;
  }
}
