/*
 * Checks what the play button says and what it starts, for a film and for a series with and
 * without a history. The rows are built once and shared; played() pairs a row with a history
 * entry, and choose() starts from a series of which nothing is known, so each case states only
 * what differs.
 */
import { expect, test } from 'vitest';
import { createEpisode } from '../backend/episodes';
import { ScraperMediaHistoryEntity } from '../database/history/scraper-media-history-entity';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { choosePlay, getProgressText } from './play-choice';

const film = ScraperMediaEntity.create({ path: '115://film.mkv', mediaType: 'movie' });
const series = ScraperMediaEntity.create({ path: '115://show', mediaType: 'tv', thirdPartId: 's' });
/**
 * The spread keeps the type 'tv' of the series; only the path and the id are the season's own.
 */
const season = ScraperMediaEntity.create({ ...series, path: '115://show/2', thirdPartId: 's2' });
const episode = createEpisode({ thirdPartId: 'e4', episodeNumber: 4 });

const played = (media: ScraperMediaEntity, values: Partial<ScraperMediaHistoryEntity>) => ({
  media,
  history: ScraperMediaHistoryEntity.create({ mediaPath: media.path, watchedAt: 1, ...values }),
});

// 754 000 ms are 12 minutes and 34 seconds. Episode 0 and season 0 count as not known and are left
// out, and once a season is named the time is dropped.
test.each([
  [film, { episode: 1, season: null, watchDuration: 754_000 }, '已观看至：12:34'],
  [series, { episode: 0, watchDuration: 754_000 }, '已观看至：12:34'],
  [series, { episode: 5, season: 0, watchDuration: 754_000 }, '已观看至：第5集 12:34'],
  [series, { episode: 5, season: 2, watchDuration: 754_000 }, '已观看至：第2季 第5集'],
])('%o at %j', (media, values, text) => {
  expect(getProgressText(media, played(media, values))).toBe(text);
});

const choose = (given: Partial<Parameters<typeof choosePlay>[0]>) =>
  choosePlay({
    media: series,
    history: null,
    selectedEpisode: null,
    currentSeasonMedia: null,
    isSearched: false,
    ...given,
  });
const chosen = { selectedEpisode: episode, currentSeasonMedia: season };

test('a film plays itself; a series its chosen episode, once there is one', () => {
  expect(choose({ media: film, history: played(film, {}) })).toEqual({ kind: 'file', row: film });
  expect(choose({})).toEqual({ kind: 'refusal', text: '正在加载子集，请稍后再试' });
  expect(choose(chosen)).toEqual({ kind: 'episode', row: season, fileId: 'e4', episode: 4 });
  // Here the number is known but the file is not, which ends in the same words as a finished
  // search without episodes.
  const without = { ...chosen, selectedEpisode: createEpisode({ episodeNumber: 4 }) };
  const refusal = { kind: 'refusal', text: '该集暂无可播放的视频' };
  expect(choose(without)).toEqual(refusal);
  expect(choose({ isSearched: true })).toEqual(refusal);
});

test('a series goes on where it was left', () => {
  const resumed = { kind: 'episode', row: season, fileId: 'e7', episode: 7 };
  const history = played(season, { episodeThirdPartId: 'e7', episode: 7 });
  expect(choose({ history })).toEqual(resumed);
  // The history wins over the chosen episode: e7 starts, not e4.
  expect(choose({ ...chosen, history })).toEqual(resumed);

  // The id in this history is that of the series itself, so it names no episode. Without a chosen
  // episode a tap does nothing; with one, that episode plays from the series' row.
  const onTheSeries = played(series, { episodeThirdPartId: 's' });
  expect(choose({ history: onTheSeries })).toBeNull();
  expect(choose({ history: onTheSeries, selectedEpisode: episode })).toMatchObject({ row: series });

  // No file is named here, so the chosen episode plays, with the row taken from the history.
  const nameless = played(season, { episodeThirdPartId: '' });
  expect(choose({ history: nameless, selectedEpisode: episode })).toMatchObject({ row: season });
});
