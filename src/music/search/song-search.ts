import { type Pause, runGivingWay } from '../../base/give-way';
import { oncePerList } from '../../base/once-per-list';
import { mapInSteps } from '../../base/steps';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';

type Songs = readonly ScraperMusicEntity[];

/** What is searched of each song, in small letters. */
export const searchedTexts = oncePerList((songs: Songs, pause: Pause) =>
  runGivingWay(
    mapInSteps(songs, ({ title, artist, album }) =>
      [title, artist, album].map((text) => text?.toLowerCase() ?? ''),
    ),
    pause,
  ),
);

/** Songs whose title, artist or album holds the text. "%" and "_" stand for any letters and for one. */
export async function searchSongs(songs: Songs, text: string): Promise<ScraperMusicEntity[]> {
  const wanted = text.trim().toLowerCase();
  if (wanted === '') return [];
  const texts = await searchedTexts.get(songs);
  const fits = /[%_]/.test(wanted) ? patternOf(wanted) : (field: string) => field.includes(wanted);
  return songs.filter((_, index) => texts[index]!.some(fits));
}

/** What stands between the "%" is looked for one after the other: each need only come as soon as it can. */
function patternOf(wanted: string): (field: string) => boolean {
  const escaped = wanted.replace(/[.*+?^${}()|[\]\\]/g, '\\$&').replaceAll('_', '.');
  const parts = escaped.split('%').map((part) => new RegExp(part, 'gs'));
  return (field) => {
    let end = 0;
    return parts.every((part) => {
      part.lastIndex = end;
      const isFound = part.test(field);
      end = part.lastIndex;
      return isFound;
    });
  };
}
