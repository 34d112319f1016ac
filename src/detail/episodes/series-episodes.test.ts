/*
 * Runs SeriesEpisodes against an in-memory database and a made-up source, and checks what it shows
 * after opening, choosing a season or version, a failing source and a closed page. openSeries
 * builds the services and hands back open, which makes a new SeriesEpisodes at each call, so a
 * second call starts with nothing in its own memory. The tests steer the source through failure
 * and isSlow, and read from questions what it was asked. Where a test needs work that nobody
 * awaits, it polls with vi.waitFor.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createEpisode } from '../../backend/episodes';
import { Scope } from '../../base/scope';
import type { HistoryWithMedia } from '../../database/history/history-operations';
import { ScraperMediaHistoryEntity } from '../../database/history/scraper-media-history-entity';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { openMemoryDatabase } from '../../database/testing/open-memory-database';
import { EpisodeCacheHelper } from '../../episodes/episode-cache-helper';
import { SeasonFiles } from '../../episodes/season-files';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { MadeUpSource } from '../../sources/testing/made-up-source';
import { SeriesEpisodes } from './series-episodes';

const row = (folder: string, season: number, values: Partial<ScraperMediaEntity> = {}) =>
  ScraperMediaEntity.create({
    path: `made-up://${folder}`,
    thirdPartId: folder,
    scraperType: 'made-up',
    mediaType: 'tv',
    mediaId: 7,
    season,
    ...values,
  });
const first = row('One', 1);
const second = row('Two', 2);
const copy = row('Two 4K', 2);
/**
 * No row has season 3: its files lie in the folder of season 1, so that season can come only from
 * looking into the folder.
 */
const folders = {
  One: ['S01E01.mkv', 'S01E02.mkv', 'S03E01.mkv', 'S03E02.mkv'],
  Two: ['S02E01.mkv', 'S02E02.mkv'],
  'Two 4K': ['S02E01.mkv'],
};

beforeEach(() => setHost(new MemoryHost()));

async function openSeries(rows = [first, second, copy]) {
  const source = new MadeUpSource({ folders });
  const { repository } = await openMemoryDatabase();
  // A film of the same number is another title.
  const film = row('Film', 5, { mediaType: 'movie' });
  await repository.saveScraperMediaEntityList([...rows, film]);
  const api = {
    getSeriesMediaInfo: async () =>
      ({ data: { data: { episodes: [createEpisode({ id: 1, episodeNumber: 9 })] } } }) as never,
  };
  const cache = new EpisodeCacheHelper(repository);
  const seasonFiles = new SeasonFiles({ api, repository, cache, findSource: () => source });
  let played: HistoryWithMedia | null = null;
  // The promise is handed out unawaited, so that a test can act while opening is still going on.
  const open = (scope = new Scope()) => {
    const episodes = new SeriesEpisodes({ repository, seasonFiles }, () => played, scope);
    return { episodes, opened: episodes.open(second) };
  };
  const play = (media: ScraperMediaEntity, season: number, episode: number) => {
    const values = { mediaPath: media.path, watchedAt: 1, season, episode };
    played = { media, history: ScraperMediaHistoryEntity.create(values) };
  };
  return { source, repository, open, play };
}

const filesOf = ({ availableEpisodes }: SeriesEpisodes) =>
  availableEpisodes.map(({ thirdPartId }) => thirdPartId);

test('the first season opens; those that its folder holds besides are found', async () => {
  const { open } = await openSeries();
  const { episodes, opened } = open();
  await opened;
  expect(episodes.chosenSeason).toBe(1);
  expect(filesOf(episodes)).toEqual(['One/S01E01.mkv', 'One/S01E02.mkv']);
  // Nothing was kept yet, so opening waited for the search of "One", which added season 3 to the 1
  // and 2 of the rows. Season 5 is absent because its row is a movie.
  expect([...episodes.seasons.keys()]).toEqual([1, 2, 3]);
  await episodes.chooseSeason(3);
  expect(filesOf(episodes)).toEqual(['One/S03E01.mkv', 'One/S03E02.mkv']);
});

test('what was found once is there without the source, in the version that was chosen', async () => {
  const { open, source, repository } = await openSeries();
  const before = open();
  await before.opened;
  await before.episodes.chooseVersion(2, copy);
  expect(filesOf(before.episodes)).toEqual(['Two 4K/S02E01.mkv']);
  // It is kept while the page already shows it.
  for (const { path, season, mediaId } of [first, copy]) {
    const kept = () =>
      repository.getListedEpisodes({ path, seasonNumber: season!, mediaId }, { limit: -1 });
    // Saving is not part of what chooseVersion waits for. If the source failed before both folders
    // were saved, the second opening would have nothing to read.
    await vi.waitFor(async () => expect(await kept()).not.toEqual([]));
  }

  source.failure = new Error('away');
  const { episodes, opened } = open();
  await opened;
  expect(filesOf(episodes)).toHaveLength(2);
  await episodes.chooseSeason(2);
  expect(filesOf(episodes)).toEqual(['Two 4K/S02E01.mkv']);
});

test('quick taps never show the files of another season', async () => {
  const { open, source } = await openSeries();
  const { episodes, opened } = open();
  await opened;
  source.isSlow = true;
  // Emptied in place, so that the wait below sees just what is asked from here on.
  source.questions.length = 0;
  const slow = episodes.chooseVersion(2, copy);
  await vi.waitFor(() => expect(source.questions.some((q) => q.folder === 'Two 4K')).toBe(true));
  // Choosing a version goes through chooseSeason, which empties the list before it looks for
  // anything.
  expect(filesOf(episodes)).toEqual([]);
  const back = episodes.chooseSeason(1);
  // The loop also reaches questions that are added while it waits, so work that asks again after
  // an answer does not hang.
  for (const question of source.questions) await question.answer();
  await Promise.all([slow, back]);
  expect(episodes.chosenSeason).toBe(1);
  expect(filesOf(episodes)).toEqual(['One/S01E01.mkv', 'One/S01E02.mkv']);
});

test('a source that is down is told, and asked again', async () => {
  const { open, source } = await openSeries();
  source.failure = new Error('away');
  const { episodes, opened } = open();
  await opened;
  expect(episodes).toMatchObject({ isSearched: true, isUnreachable: true });
  source.failure = null;
  // Choosing the same season again is the retry: it resets both flags and searches anew, as an
  // empty list is not taken as kept.
  await episodes.chooseSeason(1);
  expect(episodes.isUnreachable).toBe(false);
  expect(filesOf(episodes)).toHaveLength(2);
});

test('the episode that was watched last is marked in its own season only', async () => {
  const { open, play } = await openSeries();
  // The row is of season 1 but the history says 3, and the history's season goes first. In season
  // 1 nothing is watched (-1) and the selection falls back to 0; in season 3 episode 2 is found by
  // its number at index 1.
  play(first, 3, 2);
  const { episodes, opened } = open();
  await opened;
  expect([episodes.watchedIndex, episodes.selectedEpisodeIndex]).toEqual([-1, 0]);
  await episodes.chooseSeason(3);
  expect([episodes.watchedIndex, episodes.selectedEpisodeIndex]).toEqual([1, 1]);
});

test('a page that has closed looks no further', async () => {
  const { open, source } = await openSeries();
  const scope = new Scope();
  source.isSlow = true;
  const { episodes, opened } = open(scope);
  await vi.waitFor(() => expect(source.questions).toHaveLength(1));
  // The scope closes while the first question is open. Its late answer must neither fill the list
  // nor lead to a search of the next season.
  scope.close();
  await source.questions[0]!.answer();
  await opened;
  expect(episodes.availableEpisodes).toEqual([]);
  expect(source.questions).toHaveLength(1);
});
