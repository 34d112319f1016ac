/*
 * Takes the media API through whole user stories against a local server that stores what it
 * receives: scans, titles, music, collections, and the helpers of the player. The server, the host
 * and one logged-in user are set up once and shared by all tests, so what a test leaves behind is
 * still there for the next. Within a test the order matters too, since later calls use ids and
 * rows that earlier ones created. A single spy on console.warn watches the entire run.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { type Standins, startStandins } from '../../standins/index';
import { convertToScraperMediaEntity } from '../database/library/convert-to-scraper-media-entity';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { fetched, loggedIn } from './backend-fixture';
import { ReportScraperResultsRequest } from './scan-results';
import type { VelmoraApiService } from './velmora-api-service';

/** Every subject of the media API against a server that keeps what it is told. */

const dataFolder = mkdtempSync(join(tmpdir(), 'media-api-'));
/**
 * Created before anything is sent, and without a replacement, so warnings are still printed while
 * the spy counts them for the check at the end.
 */
const warn = vi.spyOn(console, 'warn');
let standins: Standins;
let api: VelmoraApiService;

// The order is fixed: the host takes its settings from the started servers, and the login comes
// once that host is in place.
beforeAll(async () => {
  standins = await startStandins({ dataFolder, say: () => {} });
  setHost(new MemoryHost({ settings: standins.settings, http: fetched }));
  api = (await loggedIn('13911116666')).mediaApi;
});
afterAll(async () => {
  // Nothing that the server sent was left out as unreadable.
  expect(warn).not.toHaveBeenCalled();
  // The server was given the data folder to work in, so it is closed before the folder is removed.
  await standins.close();
  rmSync(dataFolder, { recursive: true });
});

/**
 * Names the library that the calls below work on. It is spread into queries and into expected rows
 * alike, so both sides use the same pair.
 */
const share = { scraperType: 'samba', appUserId: 'share' };
const firstPage = { page: 1, pageSize: 100 };

/**
 * Looks up paths and turns the answers into rows of the local library, as later steps need them.
 * This lookup reports success with code 0, whereas the reports further down answer 200. Each path
 * also serves as thirdPartId, and the rows come back in the order of the paths.
 */
async function scan(...paths: string[]) {
  const { data } = await api.scraperMedia(paths.map((path) => ({ path, thirdPartId: path })));
  expect(data.code).toBe(0);
  return data.data!.map((item) =>
    convertToScraperMediaEntity({ ...item, scraperType: 'samba' }, 1_700_000_000_000, () => {}),
  );
}

// Follows two files through report, sync, correction and removal. The first is edited and deleted,
// and the second must come through untouched.
it('brings a scan to the other devices of the user, and its removal too', async () => {
  const rows = await scan(
    'samba://share/Big.Buck.Bunny.2008.mkv',
    'samba://share/夏天的旅行.2019.mkv',
  );
  const reports = rows.map((row) =>
    ReportScraperResultsRequest.fromScraperMediaEntity(row, { connectionId: 'share' }),
  );
  const { data: reported } = await api.reportScraperResults(share, reports);
  expect(reported).toMatchObject({ success: true, code: 200 });

  // A function, because the same question is asked again after the removal. Version 0 is sent both
  // times, so the second answer can be compared with the first.
  const results = async () =>
    (await api.getScraperResults({ ...firstPage, ...share, version: 0 })).data;
  const { data: synced, total } = await results();
  expect(total).toBe(2);
  const { title, mediaId, posterSrc, genreIds } = rows[0]!;
  // Compares by position: the server has to return the rows in the order in which they were
  // reported. The connectionId was not part of the scan; it was added to the reports.
  expect(synced![0]).toMatchObject({ title, mediaId, posterSrc, genreIds, connectionId: 'share' });

  const { data: found } = await api.searchByPage(firstPage, { path: 'x', name: '夏天的旅行' });
  const choice = found.resultList![0]!.mediaInfo.results[0]!;
  // A report carries mediaId as text while a search result has a number, hence the String. The
  // updated row gives the number back.
  const edited = { ...reports[0]!, mediaId: String(choice.id), mediaType: choice.media_type };
  // The path picks the row within the library, so it must be the one that was reported, even
  // though the title changes.
  const target = { ...share, path: rows[0]!.path };
  const { data: updated } = await api.updateScraperResults(target, edited);
  expect(updated.data).toMatchObject({ path: rows[0]!.path, mediaId: choice.id });

  // The "pathDelete" type removes just the paths in the body. With one of two paths sent, one row
  // remains.
  const removal = { ...share, operateType: 'pathDelete', deviceType: 'phone' };
  await api.deleteScraperResults(removal, [rows[0]!.path]);
  expect((await results()).data!.map(({ path }) => path)).toEqual([rows[1]!.path]);
  // Two types can be asked for at once, joined by a comma. The removal must have left exactly one
  // log, with its paths, from which other devices can repeat it.
  const { data: logs } = await api.getUserOperateLogs({
    ...firstPage,
    operateType: 'delete,pathDelete',
    version: 0,
  });
  expect(logs.data).toMatchObject([{ ...removal, pathList: [rows[0]!.path] }]);

  const folder = { type: 'samba', appUserId: 'share', path: '/films', folderId: '7' };
  await api.reportScraperPathRecords([folder]);
  const { data: folders } = await api.getScraperPathRecordPage(firstPage);
  // The comparison is exact: folderName and connectionId were never sent and come back as empty
  // texts, not as null.
  expect(folders.data).toEqual([{ ...folder, folderName: '', connectionId: '' }]);
});

it('tells everything about a title', async () => {
  // A series is recognised from a folder name with its season, a film from a file name. Neither
  // path needs the prefix of a share.
  const [series, film] = await scan('雾港来信/第二季', 'Big.Buck.Bunny.2008.mkv');
  const id = series!.mediaId!;
  const detail = (await api.getMediaDetail({ type: 'tv', id })).data.data!;
  expect(detail.mediaInfo).toMatchObject({ id, name: '雾港来信', number_of_seasons: 2 });
  expect(detail.imgs?.tvlogo?.[0]?.url).toMatch(/^http/);
  const season = (await api.getSeriesMediaInfo({ id, seasonNumber: 2 })).data.data!;
  // The id of the series must come back in each part: here the episode points to it as showId, so
  // a season of another series would fail.
  expect(season.episodes![0]).toMatchObject({ showId: id, seasonNumber: 2, episodeNumber: 1 });
  expect((await api.getTMBDMediaImgs({ type: 'tv', id })).data.data!.logos).toHaveLength(1);
  const { data: rating } = await api.getMediaRating({ mediaType: 'tv', mediaId: id });
  expect(rating.data!.tmbd).toBeGreaterThan(0);

  const type = film!.mediaType!;
  const { cast, crew } = (await api.getMediaActor({ type, id: film!.mediaId! })).data.data!;
  // The first of the cast, or of the crew if the cast is empty. The next call goes the opposite
  // way, from the person to the films, and has to arrive at the film where it began.
  const person = [...cast!, ...crew!][0]!;
  const works = await api.getPersonRelateMedias({ personId: String(person.id) });
  expect(works.data.data!.movie).toContain(film!.mediaId);
});

it('recognises music and keeps it', async () => {
  // The file name holds the artist before the dash and the title after it. No tags are sent, so
  // the recognition has only this name and the duration to go by.
  const path = 'samba://share/林间 - 晚风.mp3';
  const { data: found } = await api.scraperMusic([{ path, duration: 200 }]);
  const track = found.data![0]!.musicResult!;
  expect(track).toMatchObject({ title: '晚风', artist: '林间' });
  const { title, artist } = track;
  // The id of the recognised track becomes the musicId of the stored one. The update that follows
  // finds the track by its path and changes the title.
  await api.reportScraperMusicResults(share, [{ path, musicId: track.id, title, artist }]);
  await api.updateScraperMusicResults({ ...share, path }, { path, title: '晚风（现场）' });
  // Asked once after the update and once after the removal. The version is a text in this call,
  // where the one for films takes a number.
  const stored = async () =>
    (await api.getScraperMusicResults({ ...firstPage, ...share, version: '0' })).data.data;
  expect(await stored()).toMatchObject([{ path, title: '晚风（现场）' }]);
  // Clearing all music needs neither a library nor paths: the type says it all, and the list is
  // empty.
  await api.deleteScraperMusicResults({ operateType: 'allMusicDelete', deviceType: 'phone' }, []);
  expect(await stored()).toEqual([]);

  // Lyrics arrive as plain text, so the response's data is the text itself, with no envelope
  // around it.
  expect((await api.getMusicLyrics({ title: '晚风' })).data).toMatch(/^\[00:00\.00\]晚风\n/);
  expect((await api.getArtistCover({ artist: '林间' })).data.data?.coverUrl).toMatch(/^http/);
  expect((await api.getAlbumCover({ album: '', artist: '林间' })).data.data?.coverUrl).toMatch(
    /^http/,
  );
});

it('keeps collections and playlists', async () => {
  // The new collection's id is needed by everything that follows, as each video carries the id of
  // its collection.
  const { id } = (await api.addCollection({ name: '周末' })).data.data!;
  const video = {
    collectionId: id,
    mediaId: 7,
    mediaType: 'tv',
    sourceType: '115',
    path: '115://a',
  };
  await api.addCollectionMedia({ collectionId: id! }, [video]);
  // Renames the collection by its id and hides nothing of its content: the list read next must
  // still count one video.
  await api.syncCollections([{ id, name: '假期', sort: 0, status: 0 }]);
  const { data: list } = await api.getCollectionList();
  expect(list.data).toMatchObject([{ name: '假期', status: 0, count: 1, mediaList: [video] }]);
  // Removal takes no separate collection id. The collectionId inside each video says where to
  // remove it from.
  await api.removeCollectionMedia([video]);
  const { data: page } = await api.getCollectionMediaPage({ collectionId: id!, page: 1 });
  // The size of 300 was not passed here; the request adds it. An emptied collection still answers
  // with a page, whose records are an empty list.
  expect(page.data).toMatchObject({ records: [], size: 300 });
  await api.deleteCollections({ collectionId: id! });
  expect((await api.getCollectionList()).data.data).toEqual([]);

  const playlist = (await api.addMusicCollection({ name: '夜路' })).data.data!;
  const collectionId = playlist.id!;
  // A track that was never recognised has no musicId. It must still be kept and found again by its
  // path.
  const track = { collectionId, musicId: null, path: 'local://a.mp3' };
  await api.addMusicToCollection({ collectionId }, [track]);
  await api.updateMusicCollection({ collectionId, name: '夜车' });
  // Sends the playlist without its tracks. The name, sort and status are taken over, and the list
  // below proves that the track was not lost.
  await api.syncMusicCollections([{ id: collectionId, name: '夜车', sort: 3, status: 1 }]);
  const { data: playlists } = await api.getMusicCollectionList();
  expect(playlists.data).toMatchObject([{ name: '夜车', sort: 3, musicList: [track] }]);
  const { data: tracks } = await api.getMusicCollectionPage({ collectionId, page: 1 });
  expect(tracks.data).toMatchObject({ records: [track], pages: 1 });
  await api.removeMusicFromCollection([track]);
  await api.deleteMusicCollection({ collectionId });
  expect((await api.getMusicCollectionList()).data.data).toEqual([]);
});

it('helps the player and the pages around it', async () => {
  const [film] = await scan('Big.Buck.Bunny.2008.mkv');
  const mediaId = String(film!.mediaId);
  const timestamps = { mediaId, mediaType: 'movie', duration: 100_000 };
  const { data: points } = await api.getMediaTimestamp(timestamps);
  // The credits are expected in the last twentieth of the film: 100,000 less 5,000 gives a start
  // at 95,000, and they end with the film.
  expect(points.data!.credits).toEqual([{ startMs: 95_000, endMs: 100_000 }]);

  const search = { name: film!.title!, count: 20, pos: 0, mediaId, mediaType: 'movie' };
  const hits = (await api.searchSubtitleV2(search)).data.data!;
  expect(hits[0]).toMatchObject({ fileId: '1', format: 'srt' });
  // A download needs the source together with the subtitleId, both taken from the same hit.
  const { source, subtitleId } = hits[0]!;
  const wanted = { source: source!, subtitleId: subtitleId! };
  expect((await api.downloadSubtitleV2(wanted)).data.data!.url).toMatch(/^http/);
  const { data: match } = await api.matchSubtitleV2({ tmdbId: mediaId, mediaType: 'movie' });
  expect(match).toMatchObject({ code: 200, msg: '操作成功', data: { format: 'srt' } });

  const { data: places } = await api.getRecommendList({ deviceType: 'phone' });
  expect(places.data!.map(({ position }) => position)).toContain('phoneMine');
  const setting = { onOff: 1, dayLimitTime: 40 };
  const configType = 'child';
  // The setting is sent as JSON text inside configValue, yet comes back as readable fields, so it
  // can be compared with the object itself.
  await api.addOrUpdateUserSettingConfig({ configType, configValue: JSON.stringify(setting) });
  expect((await api.getUserSettingConfig({ configType })).data.data).toMatchObject(setting);
  expect((await api.getSevenDayRecords({ type: configType })).data.success).toBe(true);
});
