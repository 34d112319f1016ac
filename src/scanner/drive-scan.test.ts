/*
 * Scans a folder on three test drives and checks that the stored rows lead back to the same files
 * at the source. Scanner, repository and helpers work together as they are; only the player is a
 * stub. One set of drives serves all the runs, started before the first and closed after the last.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { AppEventBus } from '../app/events';
import { Scope } from '../base/scope';
import { EpisodeCacheHelper } from '../episodes/episode-cache-helper';
import { startDrives, type TestDrives } from '../sources/testing/drive-fixture';
import { readWholeFolder } from '../sources/whole-folder';
import { ScraperMediaHelper } from './scraper-media-helper';
import { ScraperMusicHelper } from './scraper-music-helper';
import { ScraperService } from './scraper-service';

let at: TestDrives;
beforeAll(async () => {
  at = await startDrives();
});
afterAll(() => at.close());
beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));

/** Drives that know a folder, a file or an episode by different kinds of ids. */
const drives = ['115', 'aliyun', 'baidu'] as const;

test.each(drives)('%s: what a scan stores is found again at the drive', async (type) => {
  const source = await at.signIn(type);
  const { repository, backend } = at;
  const events = new AppEventBus();
  const media = new ScraperMediaHelper(backend, repository, events);
  const music = new ScraperMusicHelper(backend, repository);
  const player = { parseMusic: async () => null };
  const scanner = new ScraperService({ repository, events, media, music, player }, new Scope());

  const top = await readWholeFolder(source, { connectionId: '', thirdPartId: null });
  const entries = top.filter(({ name }) => name === '电视剧');
  const chosen = { entries, basePath: '', connectionId: '', collectionId: null } as const;
  await scanner.startScraping({ source, contentType: 'video', ...chosen });

  const folder = `${type}://电视剧/雾港来信 (2022)`;
  const season = (await repository.getScraperMediaByPath(`${folder}/Season 1`))!;
  // Lists the season folder at the drive from its stored row, so the ids kept in that row must
  // still open it.
  const files = await readWholeFolder(source, { ...season, connectionId: '' });
  const cache = new EpisodeCacheHelper(repository);
  const { availableEpisodes } = (await cache.getEpisodeCache({
    ...season,
    seasonNumber: 1,
  }))!;
  const ids = availableEpisodes.map(({ thirdPartId }) => thirdPartId);
  // The ids from the drive are sorted as text while the stored ones keep their order, so episodes
  // that come back in another order fail here too.
  expect(ids).toEqual(files.map(({ thirdPartId }) => thirdPartId).sort());
  // A missing or NaN duration is caught as well, as Number.isInteger is false for both.
  expect(availableEpisodes.filter(({ duration }) => !Number.isInteger(duration))).toEqual([]);
  expect(await source.playAddress({ ...season, thirdPartId: ids[0]! })).toMatch(/^http/);

  // This episode is looked up by the path of its own file, whereas Season 1 is looked up by its
  // folder.
  const single = `${folder}/Season 2/雾港来信.S02E01.720p.mp4`;
  const episode = (await repository.getScraperMediaByPath(single))!;
  expect(await source.playAddress(episode)).toMatch(/^http/);
  expect(await source.isGone(episode)).toBe(false);
});
