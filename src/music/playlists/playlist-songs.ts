import type { MusicCollectionRelateMediaVo } from '../../backend/music-collections';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import type { MusicStore } from '../songs/music-store';

/** Those of the entries that can be played here, in their order. */
export function songsOf(
  entries: readonly MusicCollectionRelateMediaVo[],
  store: Pick<MusicStore, 'find'>,
): ScraperMusicEntity[] {
  return entries.flatMap(({ path }) => (path && store.find(path)) || []);
}

/** A song may stand in a playlist more than once. */
export function entriesOf(
  entries: readonly MusicCollectionRelateMediaVo[],
  path: string,
): MusicCollectionRelateMediaVo[] {
  return entries.filter((entry) => entry.path === path);
}
