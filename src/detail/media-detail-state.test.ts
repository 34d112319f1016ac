/*
 * Runs `MediaDetailState` against a database in memory, a backend that replies from `answers`, and
 * a player made of mocks. `openPage` saves the five rows and builds the state, whose constructor
 * starts loading at once, so a test has to change `answers` before it calls `openPage`. After that
 * the tests mostly wait with `when` until the observable fields they need are filled, and then
 * compare. Several of them hold an answer back or close the page to show which of two competing
 * results stays.
 */
import { when } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { AppEventBus } from '../app/events';
import { createEpisode, type Episode } from '../backend/episodes';
import { createVelmoraApiService } from '../backend/velmora-api-service';
import { createHttpClient } from '../base/http/http-client';
import { connectTestHost } from '../base/http/http-fixture';
import { Scope } from '../base/scope';
import { ScraperMediaHistoryEntity } from '../database/history/scraper-media-history-entity';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { ZelMediaDetailInfo } from '../database/library/zel-media-detail-info';
import { openMemoryDatabase } from '../database/testing/open-memory-database';
import { type DetailServices, MediaDetailState } from './media-detail-state';

const row = (file: string, values: Partial<ScraperMediaEntity>) =>
  ScraperMediaEntity.create({
    path: `115://${file}`,
    thirdPartId: file,
    scraperType: '115',
    ...values,
  });

/** Film 1399 and series 1399 are two titles. */
const film = row('film.1080p.mkv', { mediaType: 'movie', mediaId: 1399, title: '旧城' });
/**
 * Shares number and type with `film`, which makes the two rows versions of one film.
 */
const better = row('film.2160p.mkv', { mediaType: 'movie', mediaId: 1399, title: '旧城' });
/**
 * Has the film's number but another type, so a lookup by number alone would mix the two. Genre 18
 * would also make it look similar to the film if the type were not compared.
 */
const series = row('show', { mediaType: 'tv', mediaId: 1399, name: '北纬', genreIds: '[18]' });
/**
 * Shares genre 18 with the film's details, while the next row shares none.
 */
const like = row('like.mkv', { mediaType: 'movie', mediaId: 3, genreIds: '[18,35]' });
const unlike = row('unlike.mkv', { mediaType: 'movie', mediaId: 4, genreIds: '[99]' });

/**
 * The width tells the files apart in these tests: 3840 ends up as the tag 4K and 7680 as 8K.
 */
const streams = (width: string) => ZelMediaDetailInfo({ videos: [{ width, height: '1' }] });

/** What the backend answers to "getMediaDetail 1399"; a promise lets a question wait. */
let answers: Record<string, unknown>;

beforeEach(() => {
  // Built anew for each test, since tests replace or add entries.
  answers = {
    'getMediaDetail 1399': {
      mediaInfo: { title: '旧城', genres: [{ id: 18, name: '剧情' }], number_of_seasons: 4 },
      imgs: {
        movielogo: [
          { lang: 'en', url: 'logo-en' },
          { lang: 'zh', url: 'logo-zh' },
        ],
      },
    },
    'getCredits 1399': {
      cast: [{ id: 1, name: '甲' }],
      crew: [
        { id: 2, job: 'Writer' },
        { id: 3, job: 'Director' },
      ],
    },
    'getMediaRating 1399': { douban: 8.1 },
  };
  const reply = async ({ url }: { url: string }) => {
    const { pathname, searchParams } = new URL(url);
    const id = searchParams.get('id') ?? searchParams.get('mediaId');
    // The key is the last part of the path plus the id, as in "getMediaDetail 1399". The media
    // type is not in it, so film 1399 and series 1399 get the same answer. A key that is missing
    // gives undefined and the request fails, as it does for title 8 below.
    const data = await answers[`${pathname.split('/').pop()} ${id}`];
    if (data === undefined) throw new Error('offline');
    return { body: { code: 200, msg: '', data } };
  };
  connectTestHost(reply, { settings: { imageServiceAddress: 'https://pictures.test' } });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

/**
 * Nothing is kept from earlier: episodes come from `find` alone, so a series has none until its
 * search has ended.
 */
const seasonFiles = (episodes: Episode[]): DetailServices['seasonFiles'] => ({
  kept: async () => [],
  keptBeginning: async () => [],
  find: async () => ({ episodes, seasons: [], isUnreachable: false }),
  keptSeasons: async () => [],
});

async function openPage(opened: ScraperMediaEntity, services: Partial<DetailServices> = {}) {
  const events = new AppEventBus();
  // The database fires into the bus that the state listens on, so saving a history row in a test
  // makes the page read its history again.
  const { repository } = await openMemoryDatabase({ fire: (event) => events.fire(event) });
  // The rows have to be stored before the state exists, because its constructor already reads
  // them.
  await repository.saveScraperMediaEntityList([film, better, series, like, unlike]);
  const player = {
    parseMedia: vi.fn(async (_media: ScraperMediaEntity) => streams('3840')),
    playScraperMedia: vi.fn(async (_media: ScraperMediaEntity, _logoUrl?: string | null) => {}),
    playScraperMediaOnEpisode: vi.fn(async () => {}),
  };
  const scope = new Scope();
  // Overrides are spread last and replace a whole service: a test that passes `player` has to
  // bring all three of its methods.
  const state = new MediaDetailState(
    {
      repository,
      api: createVelmoraApiService(createHttpClient(), 'https://media.test'),
      seasonFiles: seasonFiles([]),
      player,
      favorites: { checkFavoriteStatus: async () => {} },
      library: { media: [series, like, unlike, film], load: async () => {}, find: () => null },
      events,
      ...services,
    },
    opened,
    scope,
  );
  return { state, repository, player, scope };
}

test('the page gathers what the library and the backend know of the title', async () => {
  const { state, repository } = await openPage(film);
  // Rating and similar titles arrive independently of each other, so both are awaited.
  await when(() => state.title.mediaRating !== null && state.title.similarMediaList.length > 0);
  // The Chinese logo wins although the English one stands first, and of the crew the director (3)
  // stays while the writer (2) is left out.
  expect(state.title).toMatchObject({
    mediaInfo: { title: '旧城' },
    logoUrl: 'logo-zh',
    actorList: [{ id: 1 }, { id: 3 }],
    similarMediaList: [{ path: like.path }],
    mediaRating: { douban: 8.1 },
  });
  expect(state.movieVersionList.map(({ path }) => path)).toEqual([film.path, better.path]);
  expect(state.tags).toEqual(['4K']);
  const seasons = async ({ path }: ScraperMediaEntity) =>
    (await repository.getScraperMediaByPath(path))?.totalSeasons;
  // The 4 seasons are saved under number and type: both copies of the film get them, and the
  // series with the same number keeps null.
  expect(await Promise.all([film, better, series].map(seasons))).toEqual([4, 4, null]);
});

test('without an answer of the backend the library is enough', async () => {
  answers = {};
  const { state } = await openPage(film);
  // Versions come from the database and tags need no backend, so both still fill while every
  // request fails.
  await when(() => state.movieVersionList.length > 0 && state.tags.length > 0);
  expect(state.title).toMatchObject({ mediaInfo: null, logoUrl: null, actorList: [] });
});

test('a title without a logo takes one of the metadata service', async () => {
  // The details must still arrive: another logo is looked for just when `mediaInfo` came without
  // one.
  answers['getMediaDetail 1399'] = { mediaInfo: { title: '旧城' } };
  answers['getTMBDMediaImgs 1399'] = {
    logos: [
      { file_path: '/en.png', iso_639_1: 'en' },
      { file_path: '/cn.png', iso_3166_1: 'CN' },
    ],
  };
  const { state } = await openPage(film);
  await when(() => state.title.logoUrl !== null);
  // The second logo is taken for its country code CN, and its path is put behind the image address
  // from the settings.
  expect(state.title.logoUrl).toBe('https://pictures.test/t/p/original/cn.png');
});

test('after a corrected match nothing of the old title is left, nor comes late', async () => {
  let answerLate = (_detail: unknown) => {};
  // Keeps the details of the old title pending until the test calls `answerLate`.
  answers['getMediaDetail 1399'] = new Promise((resolve) => (answerLate = resolve));
  const { state, repository } = await openPage(film);
  await repository.saveScraperMediaHistory(
    ScraperMediaHistoryEntity.create({ mediaPath: film.path, watchedAt: 1, mediaId: 1399 }),
  );
  await when(() => state.history !== null && state.tags.length > 0);

  const corrected = { ...film, mediaId: 8, title: '新城' };
  // Stored first, because `load` reads the row again by its path; a row still saying 1399 would be
  // taken for a correction back to the old title.
  await repository.updateScraperMedia(corrected);
  // Not awaited yet, so that the old answer arrives while the new run is under way.
  const loaded = state.showCorrected(corrected);
  answerLate({ mediaInfo: { title: '旧城' } });
  await loaded;
  expect(state.media.title).toBe('新城');
  expect(state.title.mediaInfo).toBeNull();
  // The history was saved under 1399 and the page now asks for title 8. The row itself stays in
  // the database, as the last check shows.
  expect(state.history).toBeNull();
  expect(state.movieVersionList.map(({ path }) => path)).toEqual([film.path]);
  expect(state.tags).toEqual(['4K']);
  expect(await repository.getScraperMediaHistoryWithPath(film.path)).not.toBeNull();
});

test('a list may hold a row from before its match was corrected', async () => {
  // The opened row says 8 and the stored one 1399, so the refresh treats it as a corrected match
  // and loads again.
  const { state } = await openPage({ ...film, mediaId: 8, title: '新城' });
  await when(() => state.title.mediaInfo !== null);
  expect(state.title.mediaInfo?.title).toBe('旧城');
  expect(state.media).toMatchObject({ mediaId: 1399, title: '旧城' });
});

test('another version is what plays from then on; its streams win over late ones of the first', async () => {
  // Holds the pending answer for each path, which lets the test decide the order in which they
  // arrive.
  const found = new Map<string, (info: ZelMediaDetailInfo) => void>();
  const parseMedia = ({ path }: ScraperMediaEntity) =>
    new Promise<ZelMediaDetailInfo>((resolve) => found.set(path, resolve));
  const played: string[] = [];
  const playScraperMedia = async ({ path }: ScraperMediaEntity) => void played.push(path);
  const { state } = await openPage(film, {
    player: { parseMedia, playScraperMedia, playScraperMediaOnEpisode: async () => {} },
  });
  // The first file has to be under examination before another is chosen, or there would be no late
  // answer to ignore.
  await vi.waitFor(() => expect(found.has(film.path)).toBe(true));
  const chosen = state.onMovieVersionSelected(better);
  found.get(better.path)!(streams('7680'));
  // Comes after the chosen version's streams; if it were taken, the tag would no longer be 8K.
  found.get(film.path)!(streams('1920'));
  await chosen;
  expect(state.tags).toEqual(['8K']);
  expect(await state.play()).toBeNull();
  expect(played).toEqual([better.path]);
});

test('the position is there when the player closes; a player that does not start is told', async () => {
  const { state, repository, player } = await openPage(film);
  await state.play();
  await repository.saveScraperMediaHistory(
    ScraperMediaHistoryEntity.create({
      mediaPath: film.path,
      watchedAt: 1,
      watchDuration: 9,
      mediaId: 1399,
    }),
  );
  // Saving fired the event, so the position arrives without a call to `load`.
  await when(() => state.history?.history.watchDuration === 9);
  player.playScraperMedia.mockRejectedValue(new Error('no host'));
  expect(await state.play()).toBe('播放失败');
});

test('a page that has closed takes no answer any more', async () => {
  const { state, scope } = await openPage(series);
  scope.close();
  // The backend has an answer for 1399, so null below shows that the closed scope dropped it,
  // while `load` still settles.
  await state.load();
  expect(state.title.mediaInfo).toBeNull();
});

test('a series plays its first episode and tells what is in that file', async () => {
  const episode = createEpisode({ episodeNumber: 1, thirdPartId: 'e1' });
  const { state, player } = await openPage(series, { seasonFiles: seasonFiles([episode]) });
  // Right after opening, the search for episodes has not ended, so play answers with a text
  // instead of starting.
  expect(await state.play()).toBe('正在加载子集，请稍后再试');
  await when(() => state.tags.length > 0);
  // The series row itself names no episode; the id of the first one goes along with it.
  expect(player.parseMedia).toHaveBeenCalledWith(series, { thirdPartId: 'e1' });
  expect(await state.play()).toBeNull();
  const file = expect.objectContaining({ fileId: 'e1', episode: 1 });
  expect(player.playScraperMediaOnEpisode).toHaveBeenCalledWith(series, file, null);
});

test('the copy that was watched last goes on, unless another one was picked', async () => {
  const { state, repository, player } = await openPage(film);
  const watched = (path: string, watchedAt: number, watchDuration: number) =>
    repository.saveScraperMediaHistory(
      ScraperMediaHistoryEntity.create({
        mediaPath: path,
        mediaId: 1399,
        watchedAt,
        watchDuration,
      }),
    );
  await watched(film.path, 1, 9000);
  await watched(better.path, 2, 4000);
  // Both copies have a history. The one with `watchedAt` 2 is later, so its 4000 is shown and
  // `better` plays although `film` was opened.
  await when(() => state.history?.history.watchDuration === 4000);
  await state.play();
  expect(player.playScraperMedia).toHaveBeenLastCalledWith(state.playedFile, state.title.logoUrl);
  expect(state.playedFile.path).toBe(better.path);

  await state.onMovieVersionSelected(film);
  // After a pick the history is looked up by path, so the film's own 9000 returns even though the
  // other copy was watched later.
  await when(() => state.history?.history.watchDuration === 9000);
  await state.play();
  expect(player.playScraperMedia).toHaveBeenLastCalledWith(state.playedFile, state.title.logoUrl);
  expect(state.playedFile.path).toBe(film.path);
});
