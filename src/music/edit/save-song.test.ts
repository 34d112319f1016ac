/*
 * Tests `saveSong` with services made for the purpose: a backend that never answers, and one that
 * agrees, refuses or fails. The returned song must have the new names in each case, and the text
 * must tell whether the server followed.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { saveSong } from './save-song';

beforeEach(() => setHost(new MemoryHost()));

const row = (values: Partial<ScraperMusicEntity>) =>
  ScraperMusicEntity.create({ path: 'a', albumCover: 'old', album: '来信', ...values });
test('a silent backend holds up nobody', async () => {
  vi.useFakeTimers();
  // This promise never settles, so `saveSong` can only finish by a time limit of its own.
  const silent = () => new Promise<never>(() => {});
  const api = { getAlbumCover: silent, updateScraperMusicResults: silent };
  const song = row({ scraperType: 'nfs', connectionId: 'n' });
  const repository = {
    getScraperMusicByPath: async () => song,
    updateScraperMusic: async () => {},
  };
  const done = saveSong(song, { title: '海风', artist: '秦霜' }, { api, repository });
  await vi.advanceTimersByTimeAsync(10_000);
  // Real timers return before the checks, so a failed one does not leave later tests on the fake
  // clock.
  vi.useRealTimers();
  expect(await done).toMatchObject({
    text: '已保存本地，同步服务器失败',
    saved: { title: '海风' },
  });
});

const answer = (data: object) => ({ data: { success: null, code: 0, msg: null, ...data } });

test.each([
  [{ scraperType: 'local' }, null, '已保存'],
  [{ scraperType: 'webdav', connectionId: 'w' }, answer({}), '已保存'],
  [
    { scraperType: 'webdav', connectionId: 'w' },
    answer({ code: 500, msg: '忙' }),
    '已保存本地，同步服务器失败: 忙',
  ],
  [{ scraperType: 'nfs', connectionId: 'n' }, new Error('offline'), '已保存本地，同步服务器失败'],
])('a song of %j: the backend says %j, the user hears "%s"', async (values, told, text) => {
  const updateScraperMusicResults = vi.fn(async () => {
    if (told instanceof Error) throw told;
    return told;
  });
  const updateScraperMusic = vi.fn(async () => {});
  // For the local song `told` is null and the cover comes back empty, so 'old' must stay;
  // otherwise ' new ' must arrive trimmed.
  const getAlbumCover = vi
    .fn()
    .mockResolvedValue(answer({ data: { coverUrl: told ? ' new ' : '' } }));
  const api = { getAlbumCover, updateScraperMusicResults } as never;
  const names = { title: '海风', artist: '秦霜' };
  // Its tags were read while the page was open.
  const getScraperMusicByPath = vi.fn(async () => row({ ...values, duration: 9 }));
  const repository = { getScraperMusicByPath, updateScraperMusic };
  const result = await saveSong(row(values), names, { api, repository });
  const saved = { ...names, albumCover: told ? 'new' : 'old', duration: 9 };
  expect(result).toMatchObject({ text, saved });
  expect(updateScraperMusic).toHaveBeenCalledWith(result.saved);
  // The local song is not reported to the backend; the others are reported once, even when that
  // call fails.
  expect(updateScraperMusicResults).toHaveBeenCalledTimes(told ? 1 : 0);
});
