import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Standins, startStandins } from '../index';
import { TestPhone } from './test-phone';

const dataFolder = mkdtempSync(join(tmpdir(), 'standins-'));
let standins: Standins;
let phone: TestPhone;

beforeAll(async () => {
  standins = await startStandins({ dataFolder });
  phone = new TestPhone(standins.settings);
  await phone.loginByOneClick();
});
afterAll(async () => {
  await standins.close();
  rmSync(dataFolder, { recursive: true });
});

/**
 * Sends the paths as one scan and returns the bare results. Callers take them apart by position,
 * so this also relies on the answer keeping the order of the request.
 */
const scan = async (...paths: string[]) => {
  const items = paths.map((path) => ({
    path,
    thirdPartId: path,
    mediaType: null,
    connectionId: null,
  }));
  const answer = await phone.media('POST', 'media/scraperMedia', items);
  expect(answer.code).toBe(0);
  return answer.data.map(({ mediaResult }: { mediaResult: unknown }) => mediaResult);
};

test('recognises the films it knows, makes up the others, and leaves the unknown', async () => {
  const [bunny, holiday, again, unknown, series] = await scan(
    'films/Big.Buck.Bunny.2008.1080p.mkv',
    'films/夏天的旅行 (2019).mp4',
    'backup/夏天的旅行.2019.4K.mkv',
    'films/unknown-1.mp4',
    'series/雾港来信/第二季',
  );
  expect(bunny).toMatchObject({ title: '大雄兔', release_date: '2008-04-10', media_type: 'movie' });
  expect(holiday).toMatchObject({
    title: '夏天的旅行',
    release_date: expect.stringMatching(/^2019/),
  });
  // Another folder, dots for spaces and a quality mark must not matter: the same name and year
  // give an equal result, id included.
  expect(again).toEqual(holiday);
  expect(unknown).toBeNull();
  expect(series).toMatchObject({
    name: '雾港来信',
    media_type: 'tv',
    season: 2,
    seasonName: '第2季',
  });

  // The addresses in the records have to lead to the picture routes. They are fetched without
  // credential or token.
  for (const address of [bunny.posterSrc, holiday.backdropSrc, series.posterSrc]) {
    const picture = await fetch(address);
    expect(picture.headers.get('content-type')).toMatch('image/jpeg');
  }
});

test('tells a made-up title the same way by its id, also after a restart', async () => {
  const [film] = await scan('films/海边的图书馆.mkv');
  // Reads the phone variable when it is called, not when it is defined, so the call after the
  // restart goes through the new phone.
  const detail = () => phone.media('GET', `media/getMediaDetail?type=movie&id=${film.id}`);
  const before = await detail();
  expect(before.data.mediaInfo).toMatchObject({ title: '海边的图书馆', overview: film.overview });

  await standins.close();
  standins = await startStandins({ dataFolder });
  // There is no second login: the token from before the restart must still be accepted by the new
  // server.
  const { accessToken } = phone;
  phone = new TestPhone(standins.settings);
  phone.accessToken = accessToken;
  const { overview, genres, poster_path } = before.data.mediaInfo;
  expect((await detail()).data.mediaInfo).toMatchObject({ overview, genres, poster_path });

  const [actor] = film.cast_ids;
  const works = await phone.media('GET', `media/getPersonRelateMedias?personId=${actor}`);
  expect(works.data.movie).toContain(film.id);
});

test('keeps results with growing versions, and tells other phones what was deleted', async () => {
  const source = 'scraperType=samba&appUserId=share';
  // The id goes out as text and the tag as an empty string; the rows below come back with the
  // number 2001 and a null tag.
  const report = (path: string) => ({ path, mediaId: '2001', mediaType: 'tv', season: 1, tag: '' });
  const results = async (version: number) =>
    (
      await phone.media(
        'POST',
        `media/getScraperResults?page=1&pageSize=100&${source}&version=${version}`,
      )
    ).data;
  // The second path begins with the whole of the first. Deleting the first must leave it alone,
  // which a comparison by prefix would not do.
  const paths = ['samba://share/雾港来信', 'samba://share/雾港来信 花絮', 'samba://share/b'];
  await phone.media('POST', `media/reportScraperResults?${source}`, paths.map(report));

  const rows = await results(0);
  expect(rows).toMatchObject([
    { name: '雾港来信', mediaId: 2001, tag: null, totalSeasons: 2 },
    {},
    {},
  ]);
  const versions = rows.map(({ version }: { version: number }) => version);
  // The copy matters because sort works in place: without it the list would be compared with
  // itself. The comparator makes the order numeric.
  expect(versions).toEqual([...versions].sort((a, b) => a - b));
  // A version is an exclusive lower bound: asking after the second row leaves just the third.
  expect(await results(versions[1])).toMatchObject([{ path: paths[2] }]);

  const deletion = `media/deleteScraperResults?${source}&operateType=pathDelete&deviceType=phone`;
  await phone.media('POST', deletion, [paths[0]]);
  expect((await results(0)).map(({ path }: { path: string }) => path)).toEqual(paths.slice(1));
  // The highest version before the deletion. The log is found only if deletions and results draw
  // on one rising count.
  const query = `page=1&pageSize=100&${source}&operateType=delete,pathDelete&version=${versions[2]}`;
  const logs = await phone.media('POST', `media/getUserOperateLogs?${query}`);
  expect(logs.data).toMatchObject([{ operateType: 'pathDelete', pathList: [paths[0]] }]);

  // What comes after a deletion is newer than the deletion.
  await phone.media('POST', `media/reportScraperResults?${source}`, [report(paths[0]!)]);
  // Only the path reported again counts here, since the other two rows are older than the log
  // entry.
  expect((await results(logs.data[0].version)).length).toBe(1);
});

test('keeps collections with their media, page by page', async () => {
  const { id } = (await phone.media('POST', 'collection/add?name=周末')).data;
  // One more than a page of 300, so page 2 holds a single record, the one with index 300.
  const media = Array.from({ length: 301 }, (_, i) => ({
    collectionId: id,
    mediaId: i,
    mediaType: 'movie',
    sourceType: 'local',
    path: `local://${i}`,
  }));
  await phone.media('POST', `collection/addMedia?collectionId=${id}`, media);
  const page = await phone.media(
    'POST',
    `collection/getMediaPage?collectionId=${id}&page=2&pageSize=300`,
  );
  expect(page.data).toMatchObject({ total: 301, current: 2, pages: 2, records: [media[300]] });
  // Takes out 300 of the 301, which leaves the count of 1 expected below.
  await phone.media('POST', 'collection/removeMedia', media.slice(1));
  await phone.media('POST', 'collection/sync', [{ id, name: '假期', sort: 3, status: 0 }]);
  expect((await phone.media('POST', 'collection/list')).data).toMatchObject([
    { collectionId: id, name: '假期', status: 0, count: 1 },
  ]);
});
