/*
 * Runs scans over a made-up source, whose folders are plain lists of names, and checks what the
 * test backend was asked, what the library holds and which counts the events tell. Several tests
 * scan the same folders more than once: the library carries over from one scan to the next, while
 * the recorded batches are emptied in between. Two tests go round the scanner, one by running the
 * walk alone and one by handing an item straight to the media helper.
 */
import { beforeEach, expect, test } from 'vitest';
import { ScraperMediaUpdatedEvent } from '../app/events';
import { scraperMedia } from '../backend/title-lookup';
import { RemovedFiles } from '../database/library/removed-files';
import { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { EpisodeCacheHelper } from '../episodes/episode-cache-helper';
import { MadeUpSource } from '../sources/testing/made-up-source';
import { scanOf, startTestScanner, type TestScanner } from './scanner-fixture';
import { SourceWalk } from './source-walk';

let at: TestScanner;
beforeEach(async () => {
  at = await startTestScanner();
});

/**
 * For i = 0 the character codes are 97, 97 and 98, which gives 1900.aab.mkv, the path that later
 * checks look up.
 */
const films = (count: number) =>
  Array.from({ length: count }, (_, i) => `${1900 + i}.${name(i)}.mkv`);
/** Names without anything in common, so that nothing looks like a series. */
const name = (i: number) => String.fromCharCode(97 + (i % 26), 97 + ((i * 7) % 26), 98 + (i % 20));

test('a scan sends batches of 20 and tells how far it is', async () => {
  // A page size below the number of files makes the listing arrive in two parts, 30 and then 15,
  // which the two scanning messages show as 30 and 45.
  const source = new MadeUpSource({ folders: { Films: films(45) }, pageSize: 30 });
  let updates = 0;
  at.events.on(ScraperMediaUpdatedEvent, () => updates++);
  await at.scanner.startScraping(scanOf(source, ['Films/']));
  // The last 5 files go out as a short batch once the walk has closed the stream.
  expect(at.backend.batches.map((batch) => batch.length)).toEqual([20, 20, 5]);
  // The next batch is put to the backend only after the answer to the one before, so two questions
  // never overlap.
  expect(at.backend.mostAtOnce).toBe(1);
  // The share is files processed out of files listed, 20 / 45 and then 40 / 45. The batch of 5 is
  // not full, so it gets no message of its own and the text goes straight to the completed one.
  expect(at.progress).toEqual([
    'collecting 0 开始测试流式刮削...',
    'collecting 0.3 正在扫描... 已经扫描30',
    'collecting 0.3 正在扫描... 已经扫描45',
    `scraping ${20 / 45} 刮削器 0 完成批次 (20 个文件)`,
    `scraping ${40 / 45} 刮削器 0 完成批次 (20 个文件)`,
    'completed 1 测试刮削完成！共处理 45 个媒体文件，成功 45 个',
  ]);
  expect(at.completed).toMatchObject([{ processedCount: 45, successCount: 45, failedCount: 0 }]);
  // Three batches are stored but two events are fired, so listeners cannot count on one event per
  // batch.
  expect(updates).toBe(2);
  expect(await at.repository.getMediaTypesByPath(['made-up://Films/1900.aab.mkv'])).toHaveLength(1);
});

test('the walk finds files in the order of the lists, and series as whole folders', async () => {
  // Discs lie at three places: inside All, in lower case inside the series folder, and as a folder
  // that was chosen itself. Only the chosen one is entered.
  const source = new MadeUpSource({
    folders: {
      All: ['z.film.mkv', 'Show/', 'BDMV/', 'Broken/', 'Show.S01E03.mkv', 'notes.txt', 'Empty/'],
      'All/Show': ['Show.S01E01.mkv', 'Show.S01E02.mkv', 'Show.S01E04.mkv', 'Extras/', 'bdmv/'],
      'All/Show/Extras': ['making of.mkv'],
      'All/Show/bdmv': ['00001.m2ts'],
      'All/BDMV': ['00001.m2ts'],
      BDMV: ['00002.m2ts'],
    },
  });
  // The method is bound before it is replaced. Without this the replacement would call itself
  // without end.
  const list = source.list.bind(source);
  source.list = (folder, request) =>
    folder.thirdPartId === 'All/Broken' ? Promise.reject(new Error('no')) : list(folder, request);
  await at.scanner.startScraping(scanOf(source, ['one.mkv', 'All/', 'a.txt', 'BDMV/']));
  // The series folder stands as one item at its place in the list, followed by what its subfolder
  // holds, and its own episodes are not sent one by one. The loose episode beside it goes out as a
  // file already marked tv. Text files and the empty folder add nothing.
  expect(at.backend.batches.flat().map(({ path, mediaType }) => [path, mediaType])).toEqual([
    ['made-up://one.mkv', null],
    ['made-up://All/z.film.mkv', null],
    ['made-up://All/Show', null],
    ['made-up://All/Show/Extras/making of.mkv', null],
    ['made-up://All/Show.S01E03.mkv', 'tv'],
    ['made-up://BDMV/00002.m2ts', null],
  ]);
  expect(at.log).toContain('Error in _recursivelyMade-upStreamVideoFiles: no');
  // The one failure is the unreadable folder. It costs only its own content, as the entries listed
  // after it are still found.
  expect(at.completed).toMatchObject([{ processedCount: 6, successCount: 6, failedCount: 1 }]);
});

test('what the library has is left alone, where the source or a restart wants it so', async () => {
  // Both sources share this object, so the file pushed to it later turns up in either of them.
  const folders = { Films: ['known.mkv', 'unclear.mkv', 'new.mkv'], '': ['known.mkv'] };
  const keeps = new MadeUpSource({ folders });
  const refreshes = new MadeUpSource({
    folders,
    scan: { refreshesKnownVideos: true, sendsShownPaths: true },
  });
  const scanned = async (source: MadeUpSource, more = {}) => {
    // Emptying the array in place leaves the answer with the paths of this scan only.
    at.backend.batches.length = 0;
    await at.scanner.startScraping(scanOf(source, ['Films/'], more));
    return at.backend.paths;
  };
  // The original is taken out first, because the replacement falls back on it for all but the
  // unclear file.
  const { identify } = at.backend;
  at.backend.identify = (item) => (item.path?.includes('unclear') ? null : identify(item));
  expect(await scanned(keeps)).toHaveLength(3);
  folders.Films.push('newer.mkv');

  // The unclear file stays out too: it was stored in the first scan, and a plain scan of this
  // source skips whatever has a row, recognised or not.
  expect(await scanned(keeps)).toEqual(['made-up://Films/newer.mkv']);
  expect(at.log.join('\n')).toContain('Made-up video already scraped: made-up://Films/unclear.mkv');
  // A restart asks again only about what was not recognised. The path has no prefix here because
  // this source sends shown paths.
  expect(await scanned(refreshes, { isRestart: true })).toEqual(['Films/unclear.mkv']);
  // Without a restart the refreshing source sends everything again: known, unclear, new and newer.
  expect(await scanned(refreshes)).toHaveLength(4);
});

test('a known series is entered only where the source allows it', async () => {
  const folders = {
    Show: ['S01E01.mkv', 'S01E02.mkv', 'More/'],
    'Show/More': ['film.mkv'],
  };
  const scanned = async (entersKnownSeries: boolean) => {
    at.backend.batches.length = 0;
    const source = new MadeUpSource({ folders, scan: { entersKnownSeries } });
    await at.scanner.startScraping(scanOf(source, ['Show/']));
    return at.backend.paths;
  };
  expect(await scanned(true)).toEqual(['made-up://Show', 'made-up://Show/More/film.mkv']);
  // With its row gone the film counts as new again, so the next two scans differ only in whether
  // the known series is entered.
  await at.repository.deleteScraperMediaByPath('made-up://Show/More/film.mkv');
  expect(await scanned(false)).toEqual([]);
  // The folder is entered for the film inside it, but the series itself is not sent a second time.
  expect(await scanned(true)).toEqual(['made-up://Show/More/film.mkv']);
});

test('the files of a new series are kept as its episodes, where the source names them', async () => {
  // Episode 10 is listed before episode 2, and sorted as text it would stay there, so the expected
  // order proves a comparison by number.
  const files = ['Show.S02E10.mkv', 'Show.S02E2.mkv', 'Show.S01E01.mkv', 'Show.S02E03.srt'];
  const source = new MadeUpSource({
    folders: { Show: files },
    scan: {
      // Null keeps a file from becoming an episode, which drops the subtitles of episode 3.
      episode: ({ isVideo, id }) => (isVideo ? { thirdPartId: id, duration: 60 } : null),
    },
  });
  await at.scanner.startScraping(scanOf(source, ['Show/']));
  expect(at.backend.paths).toEqual(['made-up://Show']);
  const cache = new EpisodeCacheHelper(at.repository);
  const season = { path: 'made-up://Show', seasonNumber: 2, mediaId: 7 };
  const { availableEpisodes } = (await cache.getEpisodeCache(season))!;
  expect(availableEpisodes).toMatchObject([
    { episodeNumber: 2, seasonNumber: 2, thirdPartId: 'Show/Show.S02E2.mkv', duration: 60 },
    { episodeNumber: 10, name: 'Show.S02E10.mkv' },
  ]);
  expect(at.log).toContain(
    'Made-up: Successfully cached episodes for 2 seasons at path: made-up://Show',
  );
});

test('shares keep their connection; results join the chosen collection', async () => {
  const source = new MadeUpSource({ folders: { Films: ['a.mkv'] }, hasConnections: true });
  // The base path differs from the real folder on purpose: it must not find its way into the
  // stored path, which is built from the connection and the id of the file.
  const more = { connectionId: 'c1', basePath: 'shown/elsewhere', collectionId: 5 };
  await at.scanner.startScraping(scanOf(source, ['Films/'], more));
  expect(at.backend.batches).toMatchObject([
    [{ path: 'made-up://c1/Films/a.mkv', thirdPartId: 'Films/a.mkv', connectionId: 'c1' }],
  ]);
  const row = await at.repository.getScraperMediaByPath('made-up://c1/Films/a.mkv');
  expect(row).toMatchObject({ connectionId: 'c1', scraperType: 'made-up', mediaType: 'movie' });
});

test('a scan that breaks off counts a failure and ends all the same', async () => {
  const source = new MadeUpSource({ folders: {} });
  // The batch is recognised but cannot be stored, so its one file counts as processed and not as a
  // success. With 1 file instead of 20 it is logged as the final batch.
  at.repository.saveScraperMediaEntityList = () => Promise.reject(new Error('disk full'));
  await at.scanner.startScraping(scanOf(source, ['a.mkv']));
  expect(at.completed).toMatchObject([{ processedCount: 1, successCount: 0, failedCount: 1 }]);
  expect(at.log).toContain('Stream scraper 0 final batch error: disk full');

  at.completed.length = 0;
  // This fails before any file reaches a batch, hence 0 processed and still one failure.
  source.getPreFix = () => Promise.reject(new Error('no prefix'));
  await at.scanner.startScraping(scanOf(source, ['a.mkv']));
  expect(at.completed).toMatchObject([{ processedCount: 0, successCount: 0, failedCount: 1 }]);

  at.completed.length = 0;
  const broken = scanOf(source, ['a.mkv']);
  // The same break must also end a music scan, which has another consumer on the stream.
  await at.scanner.startScraping({ ...broken, contentType: 'music' });
  expect(at.completed).toMatchObject([{ processedCount: 0, successCount: 0, failedCount: 1 }]);
});

test('a music scan looks for songs, in folders of discs only where the source allows it', async () => {
  const folders = { Music: ['a.flac', 'b.mkv', 'BDMV/'], 'Music/BDMV': ['c.mp3'] };
  const walk = async (entersDiscsForMusic: boolean) => {
    const source = new MadeUpSource({ folders, scan: { entersDiscsForMusic } });
    const found: (string | null)[] = [];
    // The walk runs alone and stores nothing, so the second walk knows only the song inserted by
    // hand.
    await new SourceWalk(scanOf(source, ['Music/', 'd.mp3', 'e.mkv'], { contentType: 'music' }), {
      library: at.repository,
      episodes: new EpisodeCacheHelper(at.repository),
      signal: new AbortController().signal,
      found: ({ path }) => found.push(path),
      listed: () => {},
      failed: () => {},
    }).run();
    return found;
  };
  const song = { path: 'made-up://d.mp3', title: 'd' };
  expect(await walk(true)).toEqual([
    'made-up://Music/a.flac',
    'made-up://Music/BDMV/c.mp3',
    'made-up://d.mp3',
  ]);
  await at.repository.insertScraperMusic(ScraperMusicEntity.create({ ...song, duration: 1 }));
  // Two files are missing now for different reasons: d.mp3 is in the library, and c.mp3 lies in a
  // disc folder that is not entered.
  expect(await walk(false)).toEqual(['made-up://Music/a.flac']);
});

test('a batch that could not be asked has failed, though its files are kept', async () => {
  const source = new MadeUpSource({ folders: { Films: films(25) } });
  at.backend.failure = new Error('offline');
  await at.scanner.startScraping(scanOf(source, ['Films/']));
  // Files are counted as processed, but failures are counted by batch: 25 files make batches of 20
  // and 5, so 2 have failed.
  expect(at.completed).toMatchObject([{ processedCount: 25, successCount: 0, failedCount: 2 }]);
  expect(await at.repository.getMediaTypesByPath(['made-up://Films/1900.aab.mkv'])).toEqual(
    new Map([['made-up://Films/1900.aab.mkv', 'unknown']]),
  );
});

test('a restart brings back neither what the user removed nor what is gone', async () => {
  const source = new MadeUpSource({
    folders: { '': ['one.mkv'], Films: ['a.mkv', 'b.mkv', '.c.mkv'] },
  });
  // The source lists no gone.mkv, so a restart has to notice that a file chosen earlier no longer
  // exists.
  const chosen = ['one.mkv', 'gone.mkv', 'Films/'];
  const scanned = async (more = {}) => {
    at.backend.batches.length = 0;
    await at.scanner.startScraping(scanOf(source, chosen, more));
    return at.backend.paths;
  };
  await RemovedFiles.remember('video', ['made-up://Films/a.mkv']);
  expect(await scanned({ isRestart: true })).toEqual([
    'made-up://one.mkv',
    'made-up://Films/b.mkv',
  ]);
  // Clearing the library makes the files new again. The plain scan then brings back even the
  // removed one, because choosing a folder anew overrides the earlier removal.
  await at.repository.deleteAllScraperMedia();
  expect(await scanned()).toContain('made-up://Films/a.mkv');
});

test('files of the phone, which no account reports, join the chosen collection by its own way', async () => {
  const { repository, media, backend } = at;
  const item = { path: 'a.mkv', thirdPartId: 'a' };
  await media.scrapeAndSaveMedia([scraperMedia(item)], 'local', { collectionId: 5 });
  // A local type has no account id, so the report is refused before the backend is called, and the
  // files are added to the collection directly instead.
  expect(backend.reports).toEqual([]);
  expect(backend.collected).toMatchObject([
    [
      { collectionId: 5 },
      [{ collectionId: 5, mediaId: 7, mediaType: 'movie', path: 'local://a.mkv' }],
    ],
  ]);
  expect(await repository.getAllScraperMedia()).toHaveLength(1);
});
