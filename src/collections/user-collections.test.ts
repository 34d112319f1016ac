/*
 * Tests `UserCollections` through the two factories of `kinds`, with a made-up backend. The
 * answers are queued before the calls that use them up, so the order of the `Once` lines is the
 * order of the questions. What the user would be told is read from the toasts of `dialogHost`.
 */
import { autorun } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { createPlaylists, createVideoCollections } from './kinds';

/**
 * The backend's envelope around `data`; `values` come last and so override its fields, as `busy`
 * does to make a refusal.
 */
const answer = (data: unknown = null, values = {}) => ({
  data: { success: true, code: 200, msg: null, data, ...values },
});
const busy = answer(null, { success: false, code: 500, msg: '忙' });
const collection = (collectionId: number | null, sort: number, status = 1) => ({
  ...{ collectionId, sort, status, name: `合集${collectionId}`, type: 'normal', count: 1 },
  mediaList: [],
});

/**
 * Holds just the calls that these tests reach, hence the `as never` where it is passed as the
 * whole service.
 */
const api = {
  getCollectionList: vi.fn(),
  syncCollections: vi.fn(async () => answer()),
  getMusicCollectionPage: vi.fn(),
};
beforeEach(() => {
  vi.clearAllMocks();
  // `dialogHost` is shared by the tests: a toast left over from one could satisfy the next.
  dialogHost.toasts = [];
});

test('a collection that one page switches off leaves all others', async () => {
  const collections = createVideoCollections(api as never);
  const seen: (number | null)[][] = [];
  // `autorun` runs at once, which gives the first, empty entry. Then come 3 and 5, ordered by
  // `sort` 0 and 1, and last 3 alone.
  autorun(() => seen.push(collections.shown.map(({ collectionId }) => collectionId)));
  api.getCollectionList.mockResolvedValueOnce(answer([collection(5, 1), collection(3, 0)]));
  await collections.load();
  api.getCollectionList.mockResolvedValueOnce(answer([collection(5, 1, 0), collection(3, 0)]));
  await collections.saveOrder([]);
  // `saveOrder` does not wait for the reload that it sets off, so the test has to.
  await vi.waitFor(() => expect(seen).toEqual([[], [3, 5], [3]]));
});

test('the answer to an older question changes nothing, and a refusal keeps what was there', async () => {
  const collections = createVideoCollections(api as never);
  let answerLate = (_: unknown) => {};
  // The first question stays open until `answerLate`, the second brings one collection, the third
  // is refused. When the first is answered at last, question 2 has already been taken, so its
  // empty list is dropped.
  api.getCollectionList
    .mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
    .mockResolvedValueOnce(answer([collection(5, 0)]))
    .mockResolvedValueOnce(busy);
  const late = collections.load();
  await collections.load();
  answerLate(answer([]));
  await late;
  await collections.show();
  expect(collections.all).toHaveLength(1);
  expect(dialogHost.toast?.text).toBe('忙');
});

test.each([
  ['refused', () => Promise.resolve(busy), '忙'],
  ['cut off', () => Promise.reject(new Error('offline')), '加载歌单失败: offline'],
])(
  'of a playlist whose third page was %s, the pages before it are there',
  async (_, third, said) => {
    // Every page says that there are 3, which carries the loop past its initial guess of one.
    const page = (path: string) => answer({ records: [{ path }], pages: 3 });
    api.getMusicCollectionPage
      .mockResolvedValueOnce(page('a'))
      .mockResolvedValueOnce(page('b'))
      .mockImplementationOnce(third);
    const playlists = createPlaylists(api as never);
    const entries = await playlists.entries(collection(7, 0) as never);
    expect(entries).toEqual([{ path: 'a' }, { path: 'b' }]);
    expect(dialogHost.toast?.text).toBe(said);
    // A null id fails before a page is asked for, so nothing was gathered and the answer is null
    // instead of a shorter list.
    expect(await playlists.entries(collection(null, 0) as never)).toBeNull();
    expect(dialogHost.toast?.text).toBe('无效歌单ID');
  },
);
