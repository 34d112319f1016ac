/*
 * Tests SeasonFiles with a made-up source, a small backend and an in-memory database. openSeries()
 * wires them together and hands out the source and backend objects, whose fields are read at the
 * time of a call, so a test can change them between two searches. find() runs a search and
 * shortens the result for comparison, while seasonFiles.kept() shows what remains from earlier
 * ones.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createEpisode, type Episode } from '../backend/episodes';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { openMemoryDatabase } from '../database/testing/open-memory-database';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { MadeUpSource } from '../sources/testing/made-up-source';
import { EpisodeCacheHelper } from './episode-cache-helper';
import { SeasonFiles } from './season-files';

const folder = ScraperMediaEntity.create({
  path: 'made-up://Show',
  thirdPartId: 'Show',
  scraperType: 'made-up',
  mediaType: 'tv',
  mediaId: 7,
  season: 1,
});

beforeEach(() => setHost(new MemoryHost()));

/** The backend knows episodes 1 to `known` of every season; without any it cannot be reached. */
async function openSeries(files: readonly string[], known = 3) {
  // With a page size of 2, a folder of four names is longer than one page.
  const source = new MadeUpSource({ folders: { Show: files }, pageSize: 2 });
  const backend = { known, isSilent: false };
  const getSeriesMediaInfo = async () => {
    // A promise that does not settle stands for a backend that takes the request and stays silent,
    // unlike the error below, which comes at once.
    if (backend.isSilent) await new Promise(() => {});
    if (backend.known === 0) throw new Error('offline');
    const episodes = Array.from({ length: backend.known }, (_, index) =>
      createEpisode({ id: index, episodeNumber: index + 1, name: `No. ${index + 1}` }),
    );
    return { data: { data: { episodes } } } as never;
  };
  // Each call opens its own database, so a second series within one test starts with nothing kept.
  const { repository } = await openMemoryDatabase();
  const cache = new EpisodeCacheHelper(repository);
  const api = { getSeriesMediaInfo };
  const seasonFiles = new SeasonFiles({ api, repository, cache, findSource: () => source });
  const find = async (season = 1) => {
    const { episodes, seasons } = await seasonFiles.find({ ...folder, season });
    return { episodes: brief(episodes), seasons };
  };
  return { source, backend, repository, seasonFiles, find };
}

/** Number, name and file. */
const brief = (episodes: readonly Episode[]) =>
  episodes.map(({ episodeNumber, name, thirdPartId }) => [
    episodeNumber,
    name,
    thirdPartId?.replace('Show/', ''),
  ]);

test('files are found by their names and carry what the backend knows', async () => {
  // The backend knows episodes 1 to 3, so file 4 is found but has no name. The subtitle file is no
  // episode, and the file of season 2 counts just towards the seasons.
  const files = ['Show.S01E04.mkv', 'Show.S01E02.mkv', 'Show.S01E02.srt', 'Show.S02E01.mkv'];
  const { find } = await openSeries(files);
  const first = [
    [2, 'No. 2', 'Show.S01E02.mkv'],
    [4, null, 'Show.S01E04.mkv'],
  ];
  expect(await find()).toEqual({ episodes: first, seasons: [1, 2] });
  // One file is a season, too, when the others say that they belong elsewhere.
  expect((await find(2)).episodes).toEqual([[1, 'No. 1', 'Show.S02E01.mkv']]);
});

// Pairing by order needs a season above 0, more than one file, and at most one match by name. The
// first two rows meet this: b and a are sorted before pairing, and names that tell of season 2
// alone do not speak for season 1. A missing last value means the files are expected as given. The
// last two rows fail on the number of files and on season 0.
test.each([
  ['without numbers', ['b.mkv', 'a.mkv'], 1, ['a.mkv', 'b.mkv']],
  ['of another season', ['Show.S02E01.mkv', 'Show.S02E02.mkv'], 1, undefined],
  ['of which one is alone', ['a.mkv'], 1, []],
  ['that are specials', ['b.mkv', 'a.mkv'], 0, []],
])('files %s stand in the order of the episodes', async (_, files, season, expected = files) => {
  const { find, backend } = await openSeries(files);
  expect((await find(season)).episodes).toEqual(
    expected.map((file, index) => [index + 1, `No. ${index + 1}`, file]),
  );
  backend.known = 0;
  // Without known episodes there is nothing to pair the files with, so the result is empty rather
  // than guessed.
  const other = await openSeries(files, 0);
  expect((await other.find(season)).episodes).toEqual([]);
});

test('what was found is there at once, keeps its names offline, and never gets lost', async () => {
  const { find, seasonFiles, source, backend } = await openSeries(['Show.E01.mkv', 'Show.E02.mkv']);
  const kept = async (row = folder) => brief(await seasonFiles.kept(row));
  expect(await kept()).toEqual([]);
  const both = [
    [1, 'No. 1', 'Show.E01.mkv'],
    [2, 'No. 2', 'Show.E02.mkv'],
  ];
  expect((await find()).episodes).toEqual(both);
  // find() may return before its result is stored, so the test has to wait for it.
  await vi.waitFor(async () => expect(await kept()).toEqual(both));

  backend.known = 0;
  // The backend is offline by now, so the name of the remaining file can come just from what was
  // kept. The vanished file leaves the result of the search but not the cache, which the next
  // steps rely on.
  source.folders.Show = ['Show.E01.mkv'];
  expect((await find()).episodes).toEqual([both[0]]);
  // A listing that breaks off does not prove that a file is gone, so the kept episode 2 is back in
  // the result.
  source.isCutShort = true;
  expect((await find()).episodes).toEqual(both);
  source.failure = new Error('away');
  // Calls seasonFiles directly, because the find() helper drops isUnreachable.
  expect(await seasonFiles.find(folder)).toMatchObject({ episodes: [], isUnreachable: true });
  expect(await kept()).toEqual(both);
  // The rows were kept for media id 7; the same folder taken for title 8 must not show them.
  expect(await kept({ ...folder, mediaId: 8 })).toEqual([]);
});

test('a season that the backend does not know is kept, too', async () => {
  const { find, seasonFiles } = await openSeries(['Show.S01E01.mkv'], 0);
  // saveEpisodeCache() writes nothing if either list is empty, so episodes known from file names
  // alone must also do for the full list.
  expect((await find()).episodes).toEqual([[1, null, 'Show.S01E01.mkv']]);
  await vi.waitFor(async () => expect(await seasonFiles.kept(folder)).toHaveLength(1));
});

test('a silent backend holds up nobody who wants to watch', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { find, backend } = await openSeries(['Show.S01E01.mkv']);
  backend.isSilent = true;
  // Not awaited yet: the search hangs on the backend until the faked clock has moved on ten
  // seconds. It then goes on without names, and the next search gets them again.
  const found = find();
  await vi.advanceTimersByTimeAsync(10_000);
  expect((await found).episodes).toEqual([[1, null, 'Show.S01E01.mkv']]);
  backend.isSilent = false;
  expect((await find()).episodes).toEqual([[1, 'No. 1', 'Show.S01E01.mkv']]);
});

test('files that came one by one are a season together', async () => {
  const { seasonFiles, repository } = await openSeries([]);
  const file = (name: string, values: Partial<ScraperMediaEntity> = {}) =>
    ScraperMediaEntity.create({
      ...folder,
      path: `made-up://${name}`,
      thirdPartId: name,
      ...values,
    });
  // This row is a single file with a title of its own, which becomes the name of episode 5.
  const opened = file('Show/Show.E05.mkv', { title: '重逢' });
  expect(brief((await seasonFiles.find(opened)).episodes)).toEqual([[5, '重逢', 'Show.E05.mkv']]);
  const others = [
    file('Show.E02.mkv'),
    file('Copy/Show.E05.mkv'),
    file('Show.S02E01.mkv', { season: 2 }),
  ];
  await repository.saveScraperMediaEntityList([opened, folder, ...others]);
  // The rows for season 2 and for the folder itself are left out. Episode 5 has two files, and the
  // opened one stands for it, not the copy.
  expect(brief(await seasonFiles.kept(opened))).toEqual([
    [2, 'Show.E02.mkv', 'Show.E02.mkv'],
    [5, '重逢', 'Show.E05.mkv'],
  ]);
});

test('a source may complete the short ids of older lists', async () => {
  const { find, seasonFiles, source } = await openSeries(['Show.E01.mkv']);
  await find();
  // Added after the search, so the ids were found in their short form. The source is given the
  // file's id and the folder's, which makes "Show" + ":" + "Show/Show.E01.mkv".
  Object.assign(source, { wholeFileId: (file: string, above: string) => `${above}:${file}` });
  await vi.waitFor(async () => {
    const [first] = await seasonFiles.kept(folder);
    expect(first?.thirdPartId).toBe('Show:Show/Show.E01.mkv');
  });
});
