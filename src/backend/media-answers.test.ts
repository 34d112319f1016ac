/*
 * Runs the real API service and HTTP client against a test host that gives one fixed body to every
 * request. Some tests look at the requests that were sent, the others at what the readers make of
 * odd answers: converted, set to null, left out or refused as a whole. Console warnings are
 * collected in one shared array, emptied before each test, because several tests also settle which
 * warnings appear and in what order.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createHttpClient } from '../base/http/http-client';
import { connectTestHost } from '../base/http/http-fixture';
import { createVelmoraApiService } from './velmora-api-service';

/**
 * Connects a new host and a new service at each call, so a test can serve several bodies one after
 * another. The list of requests fills as the API is used, so read it only after the calls have
 * been awaited.
 */
function serve(body: unknown = { code: 200, msg: '' }) {
  const { requests } = connectTestHost(() => ({ body }));
  return { requests, api: createVelmoraApiService(createHttpClient(), 'https://media.test') };
}

/**
 * The mock below holds on to this very array, so it is emptied through its length and never
 * replaced.
 */
const warnings: string[] = [];
beforeEach(() => {
  warnings.length = 0;
  // Only the first argument of a warning is kept. The void makes the mock return nothing, as
  // console.warn does, instead of the new length that push returns.
  vi.spyOn(console, 'warn').mockImplementation((line) => void warnings.push(line));
});
afterEach(() => vi.restoreAllMocks());

describe('a request', () => {
  // Takes what follows the question mark. Without one, indexOf gives -1 and the slice starts at 0,
  // so the whole address comes back and a comparison fails visibly.
  const query = (url: string) => url.slice(url.indexOf('?') + 1);

  it('keeps the order of its query keys, the fixed ones last, and leaves out what is absent', async () => {
    const { requests, api } = serve();
    // The four calls cover different cases: all keys given by the caller, a fixed key added at the
    // end (lancguage, pageSize), and optional keys without a value, where desc and imageUrl leave
    // no trace in the address.
    await api.getUserOperateLogs({ page: 1, pageSize: 100, operateType: 'allDelete', version: 3 });
    await api.getTMBDMediaImgs({ type: 'tv', id: 7 });
    await api.getCollectionMediaPage({ collectionId: 7, page: 2 });
    await api.updateMusicCollection({ collectionId: 7, name: 'n' });
    expect(requests.map(({ url }) => query(url))).toEqual([
      'page=1&pageSize=100&operateType=allDelete&version=3',
      'type=tv&id=7&lancguage=zh',
      'collectionId=7&page=2&pageSize=300',
      'collectionId=7&name=n',
    ]);
  });

  it('clears a library with empty values and an empty list', async () => {
    const { requests, api } = serve();
    // An empty string counts as a value and is sent as "scraperType=". Only absent keys are
    // dropped.
    const everything = { scraperType: '', appUserId: '', operateType: 'allDelete' };
    await api.deleteScraperResults({ ...everything, deviceType: 'phone' }, []);
    expect(query(requests[0]!.url)).toBe(
      'scraperType=&appUserId=&operateType=allDelete&deviceType=phone',
    );
    // An empty list still has to travel as the JSON body "[]" with its content type, not as a
    // request without a body.
    expect(requests[0]).toMatchObject({
      text: '[]',
      headers: { 'Content-Type': 'application/json' },
    });
  });

  it('asks for subtitles only with the values that it has', async () => {
    const { requests, api } = serve();
    // Zero is not treated alike everywhere: pos 0 is sent as it is, season 0 becomes -1 in a
    // search, and the match below leaves season 0 out. The empty mediaId is dropped, and the
    // search adds its languages itself.
    await api.searchSubtitleV2({ name: 'n', count: 20, pos: 0, mediaId: '', season: 0 });
    await api.matchSubtitleV2({ tmdbId: '7', mediaType: 'tv', season: 0, episode: 2 });
    expect(requests.map(({ text }) => text)).toEqual([
      '{"name":"n","count":20,"pos":0,"season":-1,"languages":"zh-CN"}',
      '{"tmdbId":"7","mediaType":"tv","episode":2}',
    ]);
  });
});

describe('what the lookup of files answers', () => {
  // Each argument becomes one entry of the answer's list. The first data is the body of the
  // response, the second the field inside it.
  const lookUp = async (...data: unknown[]) =>
    (await serve({ code: 0, msg: '', data }).api.scraperMedia([])).data.data!;

  it('takes the values of a title as well as it can', async () => {
    // Each value has the wrong type or form on purpose. The number 3.9 is cut to 3, but the text
    // "42.0" is no whole number and gives null. In a list the unreadable entries go and the rest
    // stays, so genre_ids keeps 18 and 80, whereas a text in place of a list gives null.
    const title = {
      id: '42',
      vote_average: '7.5',
      rating: 8,
      adult: 1,
      video: 'TRUE',
      season: '42.0',
      episode: 3.9,
      genre_ids: [18, '80', 'x', null],
      cast_ids: 'none',
    };
    const expected = {
      id: 42,
      vote_average: 7.5,
      rating: '8',
      adult: true,
      video: true,
      season: null,
      episode: 3,
      genre_ids: [18, 80],
      cast_ids: null,
    };
    // The title may come as an object or as JSON text. Both forms must end in the same values, and
    // without a warning.
    const items = await lookUp({ mediaResult: title }, { mediaResult: JSON.stringify(title) });
    expect(items).toMatchObject([{ mediaResult: expected }, { mediaResult: expected }]);
    expect(warnings).toEqual([]);
  });

  it('keeps a file whose title cannot be read, and leaves out what is no file', async () => {
    // Four ways for a title to fail: a nested id given as text, which is refused although the
    // outer id may be one, text that is not JSON, JSON that holds a list, and a plain number.
    const faulty = [{ belongs_to_collection: { id: '7' } }, 'no JSON', '[]', 5];
    const files = faulty.map((mediaResult, index) => ({ mediaResult, path: `${index}` }));
    // The path is what makes an entry a file. A numeric path and a bare text are therefore
    // dropped, while the four files above stay with a null title.
    const items = await lookUp(...files, { path: 7 }, 'file');
    expect(items.map(({ path, mediaResult }) => [path, mediaResult])).toEqual([
      ['0', null],
      ['1', null],
      ['2', null],
      ['3', null],
    ]);
    const patterns = [
      /^Error parsing MediaResult: .*belongs_to_collection\.id/,
      /^Warning: Failed to parse mediaResult JSON string: no JSON, error: /,
      /^Warning: Decoded JSON is not a Map: list/,
      /^Warning: Unexpected mediaResult type: number/,
      /^Error parsing ScraperMediaItem: .*, skipping item$/,
      /^Warning: Skipping non-map item in data list: string/,
    ];
    // Comparing whole arrays fixes the number and the order of the warnings as well: one for each
    // of the six entries, in the order served.
    expect(warnings).toEqual(patterns.map((pattern) => expect.stringMatching(pattern)));
  });
});

describe('details of a title', () => {
  const detail = async (data: unknown) =>
    (await serve({ data }).api.getMediaDetail({ type: 'tv', id: 7 })).data.data;
  const season = async (data: unknown) =>
    (await serve({ data }).api.getSeriesMediaInfo({ id: 7, seasonNumber: 1 })).data.data;

  // A null is an ordinary absence and stays silent. A text or a list also gives null, but with a
  // warning that names what came instead.
  it.each([
    [null, null],
    ['none', 'Warning: MediaDetail data is a String, not a Map. Value: none'],
    [[], 'Warning: MediaDetail data is of unexpected type: list'],
  ])('are absent when the answer holds %j', async (data, warning) => {
    expect(await detail(data)).toBeNull();
    expect(warnings).toEqual(warning ? [warning] : []);
  });

  it('are all given up for one fault', async () => {
    const imgs = { tmdb_id: '7' };
    // A half that is no object at all simply reads as null, so the pictures survive here and no
    // warning is written.
    expect((await detail({ mediaInfo: 'x', imgs }))!.imgs).toMatchObject(imgs);
    // Here mediaInfo is an object with a faulty genre inside. That fault takes the sound pictures
    // with it, yet the result is still an object with two null halves.
    expect(await detail({ mediaInfo: { genres: [5] }, imgs })).toEqual({
      mediaInfo: null,
      imgs: null,
    });
    expect(warnings).toEqual([expect.stringMatching(/^Error parsing MediaDetail: /)]);
    // A runtime of empty text counts as 0 and an absent one as null. The text "45" in the last
    // check is a fault, and it costs the whole season, not just its episode.
    expect((await season({ episodes: [{ runtime: '' }, {}] }))!.episodes).toMatchObject([
      { runtime: 0 },
      { runtime: null },
    ]);
    expect(await season({ episodes: [{ runtime: '45' }] })).toBeNull();
  });

  it('come with ratings and ids in any form', async () => {
    const ratings = async (data: unknown) =>
      (await serve({ data }).api.getMediaRating({ mediaType: 'tv', mediaId: 7 })).data.data;
    // Surrounding spaces do not matter, and "n/a" gives null. A null under tmbd does not end the
    // search: the value under tmdb is taken, so 7.1 arrives as tmbd.
    expect(await ratings({ douban: 'n/a', imdb: ' 8 ', tmbd: null, tmdb: 7.1 })).toEqual({
      douban: null,
      fanqie: null,
      imdb: 8,
      tmbd: 7.1,
    });
    expect(await ratings([])).toBeNull();
    // "34" is read as 34 and 7.9 is cut to 7. Zero, negative and unreadable ids go, and the second
    // 12 stays because duplicates are not removed. A text in place of a list gives an empty list.
    const data = { movie: [12, '34', 0, -5, 'x', 7.9, null, 12], tv: '12' };
    const works = await serve({ data }).api.getPersonRelateMedias({ personId: '1' });
    expect(works.data.data).toEqual({ movie: [12, 34, 7, 12], tv: [] });
  });
});

it('skips a log that lacks something, but refuses a list with a faulty playlist', async () => {
  const log = {
    scraperType: '115',
    appUserId: '1',
    operateType: 'delete',
    version: 3,
    deviceType: 'phone',
    pathList: ['115://a'],
  };
  // The second log differs only in its null version, which is enough to leave it out of the list.
  const data = [log, { ...log, version: null }];
  const { data: logs } = await serve({ code: 200, msg: '', data }).api.getUserOperateLogs({});
  expect(logs.data).toEqual([log]);
  const playlists = serve({ code: 200, data: [{ musicList: [{ musicId: 7 }] }] }).api;
  // Playlists have no such leniency: a numeric musicId rejects the whole call, and the error names
  // the key.
  await expect(playlists.getMusicCollectionList()).rejects.toThrow('musicId');
});

it('takes some values in more than one form', async () => {
  const first = { page: 1, pageSize: 100 };
  // Progress may come as text. What is no number becomes null, and its entry stays.
  const history = serve({ data: [{ watchProgress: '0.75' }, { watchProgress: 'x' }] }).api;
  expect((await history.getMediaHistoryPage(first)).data.data).toMatchObject([
    { watchProgress: 0.75 },
    { watchProgress: null },
  ]);
  const music = serve({ data: [{ duration: 245.9 }] }).api;
  expect((await music.getScraperMusicResults(first)).data.data).toMatchObject([{ duration: 245 }]);
  // Both spellings are accepted, and endtime wins over endTime when an item has both, hence "b"
  // for the first and "a" for the second.
  const items = [{ endTime: 'b' }, { endtime: 'a', endTime: 'b' }];
  const offers = serve({ code: 200, msg: '', data: [{ items }] }).api;
  const { data } = await offers.getRecommendList({ deviceType: 'phone' });
  expect(data.data![0]!.items!.map(({ endtime }) => endtime)).toEqual(['b', 'a']);
});
