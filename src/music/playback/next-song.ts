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
