/*
 * Checks the removal of a title from its detail page, against a database in memory and a mirror
 * that stands in for the backend. `openActions` fills the library anew for each test and hands out
 * the spies. The tests then compare the rows that remain, what each account was told, the toast
 * and whether the page was closed.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { openMemoryDatabase, silentMirror } from '../database/testing/open-memory-database';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { DetailActions } from './detail-actions';
import type { MediaDetailState } from './media-detail-state';

const row = (path: string, values: Partial<ScraperMediaEntity>) =>
  ScraperMediaEntity.create({
    path,
    scraperType: path.split(':')[0],
    mediaType: 'movie',
    mediaId: 1399,
    ...values,
  });

const film = row('115://a.mkv', {});
/**
 * With `film` these make five rows under three accounts; the local file has no account, so no
 * report names it.
 */
const copies = [
  row('115://b.mkv', {}),
  row('samba://one/a.mkv', { connectionId: 'one' }),
  row('samba://two/a.mkv', { connectionId: 'two' }),
  row('local:///a.mkv', {}),
];
/**
 * The show shares the number 1399 but not the media type; the two videos share only the 0 of files
 * without a match.
 */
const others = [
  row('115://show', { mediaType: 'tv' }),
  row('115://VID_1.mp4', { mediaType: 'unknown', mediaId: 0 }),
  row('115://VID_2.mp4', { mediaType: 'unknown', mediaId: 0 }),
];

beforeEach(() => {
  setHost(new MemoryHost({ preferences: { '115_appUserId': 'me' } }));
  // Nothing here moves the clock on, so whatever waits for `setTimeout` stays pending while a test
  // looks.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
});

async function openActions(media: ScraperMediaEntity) {
  const reports: string[] = [];
  const deleteScraperResults = vi.fn(async (_type: string, account: string, paths: unknown) => {
    // Paths in an array are joined by commas in the text. A call that a test makes fail skips this
    // function and leaves no report.
    reports.push(`${account} ${paths}`);
    return true;
  });
  const mirror = { ...silentMirror, deleteScraperResults };
  const { repository } = await openMemoryDatabase({ mirror });
  await repository.saveScraperMediaEntityList([film, ...copies, ...others]);
  const close = vi.fn();
  const services = {
    repository,
    favorites: { toggleFavorite: async () => '', clearMessage: () => {} },
  };
  const state = { media } as MediaDetailState;
  const remaining = async () => {
    const rows = await repository.getAllScraperMedia();
    return rows.map(({ path }) => path).sort();
  };
  const actions = new DetailActions(state, services, close);
  return { actions, services, reports, deleteScraperResults, close, remaining };
}

test('all copies of a title go, and each account hears of its own', async () => {
  const { actions, reports, close, remaining } = await openActions(film);
  await actions.remove();
  expect(await remaining()).toEqual(others.map(({ path }) => path).sort());
  // Sorted, because the order in which accounts are told is no part of the promise.
  expect(reports.sort()).toEqual([
    'me 115://a.mkv,115://b.mkv',
    'one samba://one/a.mkv',
    'two samba://two/a.mkv',
  ]);
  expect(close).toHaveBeenCalled();
  expect(dialogHost.toast?.text).toBe('已删除 5 条相关视频记录');
});

test('files without a match have no title in common', async () => {
  const { actions, remaining } = await openActions(others[1]!);
  await actions.remove();
  expect(await remaining()).toContain(others[2]!.path);
  expect(dialogHost.toast?.text).toBe('已删除 1 条相关视频记录');
});

test('a failure closes the loading box and is told', async () => {
  const { actions, services, deleteScraperResults, close, remaining } = await openActions(film);
  const all = await remaining();
  // Only the first call fails and later ones would succeed: that all rows remain shows that the
  // removal stops there.
  deleteScraperResults.mockRejectedValueOnce(new Error('offline'));
  await actions.remove();
  expect(dialogHost.toast?.text).toBe('删除失败: offline');
  expect([await remaining(), close.mock.calls]).toEqual([all, []]);

  // The backend is lost on the way: the 115 drive was told, the first share is not.
  deleteScraperResults.mockResolvedValueOnce(true).mockRejectedValueOnce(new Error('offline'));
  await actions.remove();
  // The two are the 115 files. The three are both shares' files and the local one, which stays
  // although it needs no backend.
  expect(dialogHost.toast?.text).toBe('已删除 2 条相关视频记录，另有 3 条删除失败');
  expect(await remaining()).not.toContain(film.path);
  expect(close).toHaveBeenCalledTimes(1);

  // `actions` holds this same repository object, so it meets the replaced method.
  services.repository.removeTitle = () => Promise.reject(new Error('disk full'));
  await actions.remove();
  expect(dialogHost.toast?.text).toBe('删除失败: disk full');
  expect(dialogHost.layers).toEqual([]);
  // Still the one call from the try before: this failure added none.
  expect(close).toHaveBeenCalledTimes(1);
});
