/*
 * Gathers what a song can show beyond its own row: the raw text of its tags and its lyrics. Both
 * lookups start at once, and each hands its part to `show` by itself, so a slow one does not hold
 * back the other. The promise settles when both are done or when the patience has run out. Nothing
 * cancels a lookup that is late: it still calls `show` afterwards.
 */
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import type { VelmoraPlayer } from '../../player/velmora-player';
import { lyricsLines, normaliseLyrics } from './lyrics-text';
import type { MusicPlaybackState } from './music-playback-state';

export interface DetailServices {
  readonly backend: Pick<VelmoraApiService, 'getMusicLyrics'>;
  readonly player: Pick<VelmoraPlayer, 'parseMusic'>;
}

type Show = (details: Partial<MusicPlaybackState>) => void;

/** A song starts without its tags or lyrics when they take longer than this, in milliseconds. */
const PATIENCE = 1000;

/** Shows each detail when it comes, and answers when all are there or have taken too long. */
export async function findDetails(
  track: ScraperMusicEntity,
  { backend, player }: DetailServices,
  show: Show,
): Promise<void> {
  const tags = player.parseMusic(track).then((found) => {
    if (found?.rawInform) show({ rawInform: found.rawInform });
  });
  const lyrics = findLyrics(track, backend).then((found) => show(lyricsOf(found)));
  let timer: ReturnType<typeof setTimeout> | undefined;
  const patience = new Promise<void>((resolve) => {
    timer = setTimeout(resolve, PATIENCE);
  });
  // `allSettled` does not reject, so a failed tag read ends the wait like a finished one and the
  // caller never sees its error.
  await Promise.race([Promise.allSettled([tags, lyrics]), patience]);
  clearTimeout(timer);
}

export function lyricsOf(lyrics: string): Pick<MusicPlaybackState, 'rawLyrics' | 'lyricsLines'> {
  return { rawLyrics: lyrics, lyricsLines: lyricsLines(lyrics) };
}

async function findLyrics(
  { lyrics, title, album, artist }: ScraperMusicEntity,
  backend: DetailServices['backend'],
): Promise<string> {
  // Lyrics stored with the song win; the backend is asked only when normalising them leaves
  // nothing.
  const stored = normaliseLyrics(lyrics);
  if (stored) return stored;
  try {
    const asked = { album: album?.trim() || null, artist: artist?.trim() || null };
    const { data } = await backend.getMusicLyrics({ title: title?.trim() ?? '', ...asked });
    return normaliseLyrics(data);
  } catch {
    // A failed request counts as a song without lyrics, so `show` still gets an empty text.
    return '';
  }
}
