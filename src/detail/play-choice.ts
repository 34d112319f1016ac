import type { Episode } from '../backend/episodes';
import type { HistoryWithMedia } from '../database/history/history-operations';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { formatDuration, isSeries } from './detail-texts';

/** How far the title was watched, as the play button says it; null when it never was. */
export function getProgressText(
  media: ScraperMediaEntity,
  played: HistoryWithMedia | null,
): string | null {
  if (!played) return null;
  const { episode, season, watchDuration } = played.history;
  const time = formatDuration(watchDuration);
  // The player counts a film as episode 1.
  if (!isSeries(media) || episode === null || episode < 1) return `已观看至：${time}`;
  if (season === null || season < 1) return `已观看至：第${episode}集 ${time}`;
  return `已观看至：第${season}季 第${episode}集`;
}

/** What the play button starts: a file of the library, an episode's file, or only a word. */
export type PlayChoice =
  | { kind: 'file'; row: ScraperMediaEntity }
  | { kind: 'episode'; row: ScraperMediaEntity; fileId: string; episode: number }
  | { kind: 'refusal'; text: string };

interface Playable {
  /** For a film, the copy that plays. */
  media: ScraperMediaEntity;
  history: HistoryWithMedia | null;
  /** The chosen episode with the row of its season; null while none is known. */
  selectedEpisode: Episode | null;
  currentSeasonMedia: ScraperMediaEntity | null;
  /** Until the episodes have been looked for, some may still be found. */
  isSearched: boolean;
}

const NO_FILE = '该集暂无可播放的视频';

/** Null: a tap does nothing. */
export function choosePlay(title: Playable): PlayChoice | null {
  const { media, history: played, selectedEpisode, currentSeasonMedia, isSearched } = title;
  if (!isSeries(media)) return { kind: 'file', row: media };
  if (!played) {
    if (selectedEpisode) return playEpisode(currentSeasonMedia ?? media, selectedEpisode);
    const text = isSearched ? NO_FILE : '正在加载子集，请稍后再试';
    return { kind: 'refusal', text };
  }
  const { history } = played;
  // The library may have one row for a folder in which several seasons lie.
  const folder = played.media ?? media;
  const playedRow = { ...folder, season: history.season ?? folder.season };
  const fileId = history.episodeThirdPartId ?? history.thirdPartId;
  const namesSeries = fileId === playedRow.thirdPartId;
  if (fileId && !namesSeries) {
    return { kind: 'episode', row: playedRow, fileId, episode: history.episode ?? 1 };
  }
  const row = currentSeasonMedia ?? (namesSeries ? media : playedRow);
  return selectedEpisode && playEpisode(row, selectedEpisode);
}

/** An episode without a file, or without a number, cannot be asked of the player. */
export function playEpisode(row: ScraperMediaEntity, episode: Episode): PlayChoice {
  if (!episode.thirdPartId) return { kind: 'refusal', text: NO_FILE };
  if (episode.episodeNumber === null) return { kind: 'refusal', text: '播放失败' };
  return {
    kind: 'episode',
    row,
    fileId: episode.thirdPartId,
    episode: episode.episodeNumber,
  };
}
