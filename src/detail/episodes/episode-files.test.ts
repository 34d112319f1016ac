/*
 * Runs the episode finder against a made-up source and a stubbed backend, and checks which files
 * become which episodes. The cases cover numbered names, names without numbers, and a series whose
 * row is itself a video file.
 */
import { beforeEach, expect, test } from 'vitest';
import { createEpisode } from '../../backend/episodes';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { MadeUpSource } from '../../sources/testing/made-up-source';
import { episodeFinder } from './episode-files';

const folder = ScraperMediaEntity.create({
  path: 'made-up://Show',
  thirdPartId: 'Show',
  scraperType: 'made-up',
  mediaType: 'tv',
  mediaId: 7,
});

beforeEach(() => setHost(new MemoryHost()));

/** Number, name and file of each episode, where the backend knows episodes 1 to `known`. */
async function find(files: readonly string[], { known = 3, season = 1, row = folder } = {}) {
  // Pages of two make the folder of four files span several pages, so the finder has to read past
  // the first.
  const source = new MadeUpSource({ folders: { Show: files }, pageSize: 2 });
  const episodes = Array.from({ length: known }, (_, index) =>
    createEpisode({ episodeNumber: index + 1, name: `No. ${index + 1}`, seasonNumber: 1 }),
  );
  const getSeriesMediaInfo = async () => {
    // Zero known episodes means that the backend call fails, not that it answers with an empty
    // list.
    if (known === 0) throw new Error('offline');
    return { data: { data: { episodes } } } as never;
  };
  const findEpisodes = episodeFinder({ api: { getSeriesMediaInfo }, findSource: () => source });
  return (await findEpisodes(row, season)).map(({ episodeNumber, name, thirdPartId }) => [
    episodeNumber,
    name,
    thirdPartId,
  ]);
}

test('files are found by their names and carry what the backend knows', async () => {
  const files = ['Show.S01E04.mkv', 'Show.S01E02.mkv', 'Show.S01E02.srt', 'Show.S02E01.mkv'];
  // The backend knows episodes 1 to 3, so file 4 is kept without a name. The subtitle file and the
  // file of season 2 drop out, and the result is sorted by number although 4 comes first in the
  // folder.
  const found = [
    [2, 'No. 2', 'Show/Show.S01E02.mkv'],
    [4, null, 'Show/Show.S01E04.mkv'],
  ];
  expect(await find(files)).toEqual(found);
  expect(await find(files, { known: 0 })).toEqual([[2, null, 'Show/Show.S01E02.mkv'], found[1]]);
  expect(await find(files, { season: 2, known: 0 })).toEqual([[1, null, 'Show/Show.S02E01.mkv']]);
});

test('files without numbers stand in the order of the episodes', async () => {
  const files = ['b.mkv', 'a.mkv'];
  // Sorted by name, a.mkv takes episode 1 and b.mkv episode 2; the third known episode has no file
  // and is left out.
  expect(await find(files)).toEqual([
    [1, 'No. 1', 'Show/a.mkv'],
    [2, 'No. 2', 'Show/b.mkv'],
  ]);
  // Without known episodes there is nothing to line the files up with.
  expect(await find(files, { known: 0 })).toEqual([]);
  expect(await find([])).toEqual([]);
});

test('a series that came as one file has this episode', async () => {
  const file = { path: 'made-up://Show/Show.E05.mkv', thirdPartId: 'f5', title: '重逢' };
  // The folder is empty, yet the episode is found: number 5 comes from the file name, and the name
  // and id from the row.
  expect(await find([], { row: { ...folder, ...file } })).toEqual([[5, '重逢', 'f5']]);
});
