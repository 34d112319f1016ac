/*
 * Drives the video library's repository against a database in memory: storing, listing, finding,
 * deleting, tags, probes, and the conversion of scanned or received data into rows. A test that
 * needs rows seeds them with `withRows`, which stores them through the repository itself, and then
 * asks the same repository what it holds. What the operations fire and log is collected beside it
 * as `events` and `lines`. Order in lists comes from `createdAt`, so tests that check it set that
 * value.
 */
import { beforeEach, expect, test } from 'vitest';
import { ScraperMediaDeletedEvent } from '../../app/events';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { ScraperMediaHistoryEntity } from '../history/scraper-media-history-entity';
import { openMemoryDatabase } from '../testing/open-memory-database';
import { convertToScraperMediaEntity, type ScrapedFile } from './convert-to-scraper-media-entity';
import { ScraperMediaEntity } from './scraper-media-entity';

type Values = Partial<ScraperMediaEntity>;
const row = (path: string, values: Values = {}) =>
  ScraperMediaEntity.create({ path, scraperType: path.slice(0, path.indexOf('://')), ...values });
const paths = (rows: readonly ScraperMediaEntity[]) => rows.map(({ path }) => path);

beforeEach(() => setHost(new MemoryHost()));

/**
 * Opens a new database on each call, so rows never pass from one test to the next.
 */
async function withRows(...rows: ScraperMediaEntity[]) {
  const opened = await openMemoryDatabase();
  await opened.repository.saveScraperMediaEntityList(rows);
  return opened;
}

test('storing a known file again keeps its history and replaces every value', async () => {
  const { repository } = await withRows(row('115://a', { title: 'old', season: 2 }));
  await repository.saveScraperMediaHistory(
    ScraperMediaHistoryEntity.create({ mediaPath: '115://a', watchedAt: 5 }),
  );
  // The second row names no season, and the expected null shows that a save writes the whole row:
  // the 2 stored before must not shine through. `updateScraperMedia` is the same save with a list
  // of one, so both ways have to leave the history alone.
  await repository.saveScraperMediaEntityList([row('115://a', { title: 'new' })]);
  await repository.updateScraperMedia(row('115://a', { title: 'newest' }));
  expect(await repository.getScraperMediaHistoryWithPath('115://a')).toMatchObject({
    history: { watchedAt: 5 },
    media: { title: 'newest', season: null },
  });
});

test('a list of thousands comes whole and in its order', async () => {
  // None of these rows has a `mediaId`, so none is folded into another as the same title.
  // `createdAt` rises with the index and lists begin with the newest, hence the reversed
  // expectation.
  const rows = Array.from({ length: 2500 }, (_, i) => row(`115://${i}`, { createdAt: i }));
  const { repository } = await withRows(...rows);
  expect(paths(await repository.getAllScraperMedia())).toEqual(paths(rows.toReversed()));
});

test('lists show each title once, by its newest file; the limit counts files', async () => {
  const series = { mediaId: 7, mediaType: 'tv' };
  const { repository } = await withRows(
    row('115://1', { ...series, createdAt: 1, season: 1 }),
    row('115://2', { ...series, createdAt: 5, season: 2 }),
    row('115://3', { ...series, createdAt: 3, season: null }),
    row('115://4', { mediaId: 7, mediaType: 'movie', createdAt: 4 }),
    row('samba://c/5', { createdAt: 2, connectionId: 'c' }),
    row('samba://c/6', { createdAt: 6, connectionId: 'c' }),
  );
  // By `createdAt` the files come as 6, 5, 4, 3, 2, 1. Those with 3 and 1 belong to series 7,
  // which the file with 5 already stands for, so four rows remain. The two samba files have no
  // match and both stay.
  expect(paths(await repository.getAllScraperMedia())).toEqual([
    'samba://c/6',
    '115://2',
    '115://4',
    'samba://c/5',
  ]);
  // The limit takes the files with 6, 5, 4 and 3 first; two of them are series 7, so three rows
  // are left. A limit of -1, as in the next question, means no limit.
  expect(paths(await repository.getAllScraperMedia({ limit: 4 }))).toHaveLength(3);
  expect(paths(await repository.getScraperMediaByType('tv', -1))).toEqual(['115://2']);
  expect(paths(await repository.getScraperMediaByScraperType('115'))).toEqual([
    '115://2',
    '115://4',
  ]);
  expect(
    paths(await repository.getScraperMediaByScraperTypeAndConnectionId('samba', 'c', { limit: 1 })),
  ).toEqual(['samba://c/6']);

  // Film 7 and series 7 are two titles, in look-ups as in lists.
  expect(paths(await repository.getScraperMediaByMediaId(7, 'tv'))).toEqual([
    '115://3',
    '115://1',
    '115://2',
  ]);
  await repository.updateTotalSeasonsByMediaId(7, 'tv', 2);
  expect(await repository.getScraperMediaByPath('115://1')).toMatchObject({ totalSeasons: 2 });
  expect(await repository.getScraperMediaByPath('115://4')).toMatchObject({ totalSeasons: null });
});

test("a file is found by its source's id, within its source alone", async () => {
  const { repository } = await withRows(
    row('samba://c/f', { thirdPartId: '/f', connectionId: 'c' }),
    row('samba://d/f', { thirdPartId: '/f', connectionId: 'd' }),
    row('115://f', { thirdPartId: '/f', connectionId: 'user 9' }),
  );
  const find = async (scraperType: string, connectionId: string | null) =>
    (await repository.getScraperMediaByThirdPartId('/f', { scraperType, connectionId }))?.path;
  // Two shares may use the same id '/f', so the connection decides between them, and an unknown
  // connection finds nothing rather than a neighbour's file.
  expect(await find('samba', 'd')).toBe('samba://d/f');
  expect(await find('samba', 'e')).toBeUndefined();
  // The row is stored under 'user 9' but asked for with a null connection, and must still be
  // found.
  expect(await find('115', null)).toBe('115://f');

  // The look-up follows every change after it was made.
  await repository.deleteScraperMediaByPath('115://f');
  expect(await find('115', null)).toBeUndefined();
  await repository.saveScraperMediaEntityList([row('115://new', { thirdPartId: '/f' })]);
  expect(await find('115', null)).toBe('115://new');
  // The path stays and only the source's id changes, so the old id '/f' must stop finding the row.
  await repository.updateScraperMedia(row('115://new', { thirdPartId: '/g' }));
  expect(await find('115', null)).toBeUndefined();
});

test('a folder is itself and what lies below it, letter by letter', async () => {
  const files = [
    '115://剧/Lost/1',
    '115://剧/Lost in Space/1',
    '115://剧/lost/1',
    '115://a_b%/1',
    '115://axb/1',
  ];
  // The names are chosen against matching by pattern: in SQL's LIKE, `_` and `%` are wildcards,
  // and SQLite ignores the case of ASCII letters there by default. 'a_b%' would then also take
  // 'axb', and 'Lost' would take 'lost'.
  const { repository } = await withRows(...files.map((path) => row(path)));
  const has = (folder: string) => repository.hasScraperMediaByPathPattern(folder);
  expect(
    await Promise.all(
      ['115://剧/Lost', '115://剧/Los', '115://', '123://', '115://剧/Lost/'].map(has),
    ),
  ).toEqual([true, false, true, false, true]);

  await repository.deleteScraperMediaByPathPattern('115', '115://剧/Lost');
  await repository.deleteScraperMediaByPathPattern('115', '115://a_b%');
  // Folder and source type must both fit: nothing of type '123' lies below this folder, so the two
  // files left there stay.
  await repository.deleteScraperMediaByPathPattern('123', '115://剧');
  expect(paths(await repository.getAllScraperMedia()).sort()).toEqual([
    '115://axb/1',
    '115://剧/Lost in Space/1',
    '115://剧/lost/1',
  ]);
});

test('removing a source says so once, also when nothing was there', async () => {
  const { repository, events } = await withRows(
    row('115://a'),
    row('samba://c/a', { connectionId: 'c' }),
  );
  await repository.deleteScraperMediaByType('115');
  await repository.deleteScraperMediaByConnectionId('c');
  await repository.deleteScraperMediaByType('115');
  expect(await repository.getAllScraperMedia()).toEqual([]);
  // Three removals give three events, although the last one found the source already empty.
  // Listeners can rely on the event and need not know whether rows were deleted.
  expect(events).toEqual(Array(3).fill(new ScraperMediaDeletedEvent()));
});

test('tags and probes are kept with the file', async () => {
  const { repository, lines } = await withRows(row('115://a'));
  await repository.setMediaTag('115://a', '4K');
  expect(await repository.getScraperMediaByPath('115://a')).toMatchObject({ tag: '4K' });
  // An empty tag is stored as null, not as an empty text.
  await repository.setMediaTag('115://a', '');
  expect(await repository.getScraperMediaByPath('115://a')).toMatchObject({ tag: null });

  expect(await repository.getZelMediaDetailInfo('115://a')).toBeNull();
  await repository.saveZelMediaDetailInfo('115://a', '{"videos":[{"width":"1920"}]}');
  expect(await repository.getZelMediaDetailInfo('115://a')).toMatchObject({
    general: null,
    videos: [{ width: '1920', height: null }],
  });
  // '[]' is valid JSON but not an object of details, so reading fails after the parsing. The
  // caller gets null, as for a file never probed, and only the log tells the two apart.
  await repository.saveZelMediaDetailInfo('115://a', '[]');
  expect(await repository.getZelMediaDetailInfo('115://a')).toBeNull();
  expect(lines.at(-1)).toMatch(/^Error parsing ZelMediaDetailInfo JSON: /);
});

const scanned: ScrapedFile = {
  path: 'Films/a.mkv',
  thirdPartId: '17',
  scraperType: '115',
  connectionId: null,
  mediaResult: null,
};

test('scanned files become rows, or none of them does', async () => {
  // The 5 is the time of the scan and ends up in `createdAt`; the last argument is the log, which
  // is ignored here.
  const convert = (file: Partial<ScrapedFile>) =>
    convertToScraperMediaEntity({ ...scanned, ...file }, 5, () => {});
  expect(convert({})).toEqual(
    ScraperMediaEntity.create({
      path: '115://Films/a.mkv',
      name: 'a.mkv',
      mediaType: 'unknown',
      thirdPartId: '17',
      scraperType: '115',
      createdAt: 5,
    }),
  );
  // A path that already names its source is kept as it is, even though the file's `scraperType` is
  // '115'.
  expect(convert({ path: 'samba://c/a.mkv' }).path).toBe('samba://c/a.mkv');
  const found = {
    name: '雾港',
    genre_ids: [18, 80],
    cast_ids: [],
    belongs_to_collection: { id: 4 },
  };
  // Lists are stored as JSON text. An empty list becomes '[]' while a missing one stays null, so
  // "nobody" and "not told" remain different.
  expect(convert({ mediaResult: found })).toMatchObject({
    name: '雾港',
    genreIds: '[18,80]',
    castIds: '[]',
    crewIds: null,
    collectionId: 4,
  });

  const { repository } = await openMemoryDatabase();
  const nameless = { ...scanned, path: 'b', scraperType: null };
  // The first file is fine by itself. All files are converted before the first is stored, so the
  // error over the second leaves the library empty.
  await expect(repository.saveScraperMediaList([scanned, nameless])).rejects.toThrow('source type');
  expect(await repository.getAllScraperMedia()).toEqual([]);
});

test("the backend's rows are read strictly, but a whole number is a real one too", () => {
  const { fromJson, toJson } = ScraperMediaEntity;
  const known = row('115://a', { popularity: 7, voteAverage: 7.5, video: false, mediaId: 3 });
  // `popularity` is the whole number 7 where a fraction is allowed, and `video` is false, which
  // must not be lost as if it were missing.
  expect(fromJson(toJson(known))).toEqual(known);
  expect(fromJson({ path: '115://a' })).toEqual(ScraperMediaEntity.create({ path: '115://a' }));
  const told = ScraperMediaEntity.toMap(known, 'http://logo');
  expect(told).toMatchObject({ path: '115://a', video: false, tag: null, logoUrl: 'http://logo' });
  // The map names a value even when it is null, like `tag`. A field added to it changes this
  // count.
  expect(Object.keys(told)).toHaveLength(24);
  // In turn: no path, a path that is no text, an id given as text, and a number in place of a
  // boolean. Each is refused, not converted.
  for (const wrong of [{}, { path: 1 }, { path: 'a', mediaId: '123' }, { path: 'a', video: 1 }]) {
    expect(() => fromJson(wrong)).toThrow();
  }
});
