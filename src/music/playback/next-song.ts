import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import type { MusicPlaybackState } from './music-playback-state';
import type { ShuffleOrder } from './shuffle-order';

type Queue = Pick<MusicPlaybackState, 'playlist' | 'currentIndex' | 'playMode'>;

/** The place in the queue that follows; null at its end. */
export function nextIndex(queue: Queue, shuffle: ShuffleOrder): number | null {
  const { playlist, currentIndex, playMode } = queue;
  if (playlist.length === 0) return null;
  if (!playlist[currentIndex]) return 0;
  if (playMode === 'singleLoop') return currentIndex;
  if (playMode === 'shuffle') return shuffle.next(currentIndex, playlist.length);
  return currentIndex + 1 < playlist.length ? currentIndex + 1 : null;
}

export function previousIndex(queue: Queue, shuffle: ShuffleOrder): number | null {
  const { playlist, currentIndex, playMode } = queue;
  if (playlist.length === 0) return null;
  if (!playlist[currentIndex]) return 0;
  if (playMode === 'shuffle') return shuffle.previous(currentIndex, playlist.length);
  return currentIndex > 0 ? currentIndex - 1 : null;
}

/**
 * What is tried in place of a song that cannot be played; null when the queue holds nothing else. In
 * the single loop, too: it has nothing to repeat.
 */
export function indexInstead(
  queue: Queue,
  shuffle: ShuffleOrder,
  hasFailed: (song: ScraperMusicEntity) => boolean,
): number | null {
  const { playlist } = queue;
  const playMode = queue.playMode === 'shuffle' ? 'shuffle' : 'sequential';
  let { currentIndex } = queue;
  // The rest of one shuffled round, and all of the next.
  for (let tries = 0; tries < 2 * playlist.length; tries++) {
    const next = nextIndex({ playlist, playMode, currentIndex }, shuffle);
    if (next === null || !hasFailed(playlist[next]!)) return next;
    currentIndex = next;
  }
  return null;
}
