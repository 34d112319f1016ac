import { isSuccess } from '../../backend/envelope';
import { scraperMusicVo } from '../../backend/music-results';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { inTime } from '../../base/in-time';
import type { DatabaseRepository } from '../../database/database-repository';
import { HandNamedSongs } from '../../database/library/hand-matches';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { accountIdOf } from '../../database/user/user-reports';

interface SaveServices {
  api: Pick<VelmoraApiService, 'getAlbumCover' | 'updateScraperMusicResults'>;
  repository: Pick<DatabaseRepository, 'getScraperMusicByPath' | 'updateScraperMusic'>;
}

/** The user waits for each of the backend's two answers no longer, in milliseconds. */
const PATIENCE = 5000;
const NOT_SENT = '已保存本地，同步服务器失败';

/**
 * Keeps what the user says of a song, with the cover that goes with it, and tells the backend.
 * Answers the new row, and the text for the toast.
 */
export async function saveSong(
  song: ScraperMusicEntity,
  names: { title: string; artist: string },
  { api, repository }: SaveServices,
): Promise<{ saved: ScraperMusicEntity; text: string }> {
  const albumCover = await inTime(findCover(song, names.artist, api), PATIENCE, '');
  await HandNamedSongs.remember([song.path]);
  // A scan may have read its tags since the page was opened.
  const current = await repository.getScraperMusicByPath(song.path);
  if (!current) throw new Error('歌曲已不在音乐库中');
  const saved = { ...current, ...names, albumCover: albumCover || current.albumCover };
  await repository.updateScraperMusic(saved);
  return { saved, text: await inTime(report(saved, api), PATIENCE, NOT_SENT) };
}

/** Without an answer the old cover stays. */
async function findCover(
  { album }: ScraperMusicEntity,
  artist: string,
  api: SaveServices['api'],
): Promise<string> {
  try {
    const { data: answer } = await api.getAlbumCover({ album: album?.trim() ?? '', artist });
    return isDone(answer) ? (answer.data?.coverUrl?.trim() ?? '') : '';
  } catch {
    return '';
  }
}

async function report(song: ScraperMusicEntity, api: SaveServices['api']): Promise<string> {
  const { scraperType, path } = song;
  const appUserId = await accountIdOf(song);
  if (!appUserId || !scraperType) return '已保存';
  try {
    const { data: answer } = await api.updateScraperMusicResults(
      { scraperType, appUserId, path },
      scraperMusicVo({ ...song, connectionId: song.connectionId || appUserId }),
    );
    return isDone(answer) ? '已保存' : `${NOT_SENT}: ${answer.msg ?? ''}`.trim();
  } catch {
    return NOT_SENT;
  }
}

/** Here alone, code 0 is a success too. */
function isDone(answer: Parameters<typeof isSuccess>[0]): boolean {
  return isSuccess(answer) || answer.code === 0;
}
