/*
 * Runs song scans, and the later correction of misread names, against a test backend and checks
 * the library rows, the backend's calls and its reports. A test scripts what the tags say through
 * tagsOf and what the backend knows through recognise, then scans a made-up folder. These hooks
 * run in the middle of a scan, so some tests use them to let the source fail, the session close or
 * the user edit a song at just that moment. The clock is faked because a scan rests between songs,
 * so scans go through a helper that moves it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { RemovedFiles } from '../database/library/removed-files';
import { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { IncompleteScans } from '../database/scans/incomplete-scans';
import { dataOwner } from '../database/user/data-owner';
import { saveSong } from '../music/edit/save-song';
import { MadeUpSource } from '../sources/testing/made-up-source';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { scanOf, startTestScanner, type TestScanner } from './scanner-fixture';

let at: TestScanner;
beforeEach(async () => {
  // Only setTimeout is faked, so promises and dates go on as usual. Vitest runs the returned
  // function after each test, which brings the real timer back.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  at = await startTestScanner();
  return () => void vi.useRealTimers();
});

/**
 * A shorter list is the beginning of a longer one: songs(2) and then songs(3) act as a folder that
 * has gained one file.
 */
const songs = (count: number) => Array.from({ length: count }, (_, i) => `某人 - 歌${i}.flac`);
const nobody = { title: null, artist: null, album: null, duration: null, rawInform: null };

/**
 * Moves the clock by 500 ms, the length of one rest, until the scan has ended; merely awaiting the
 * scan would leave it stuck at its first rest. The fields of `more` come last and replace the
 * defaults, so a source given there is scanned instead of the one made from `files`, and callers
 * may then pass an empty list.
 */
async function scan(files: readonly string[], more = {}): Promise<void> {
  const source = new MadeUpSource({ folders: { 音乐: files } });
  const done = at.scanner.startScraping(
    scanOf(source, ['音乐/'], { contentType: 'music', ...more }),
  );
  let isDone = false;
  void done.then(() => {
    isDone = true;
  });
  while (!isDone) await vi.advanceTimersByTimeAsync(500);
}

const titles = async () =>
  (await at.repository.getAllScraperMusic(-1)).map(({ title }) => title).sort();

test('songs are there before their tags are read, and get them in batches of ten', async () => {
  const seen: number[] = [];
  at.backend.tagsOf = () => {
    // The hook cannot wait, so it only starts the query. The first answer counts the rows that
    // exist while the first tags are being read.
    void at.repository.getAllScraperMusic(-1).then((rows) => seen.push(rows.length));
    return { ...nobody, title: '晚风', artist: '秦霜', duration: 9 };
  };
  await scan(songs(25), { collectionId: 4 });
  expect(seen[0]).toBe(25);
  expect(at.backend.songs.map((batch) => batch.length)).toEqual([10, 10, 5]);
  expect(at.backend.collectedSongs.map(([, list]) => list.length)).toEqual([10, 10, 5]);
  // Only full batches are announced: 25 songs give two messages, and the last five give none.
  expect(
    at.progress.filter((line) => line.includes('音乐刮削器0 完成批次 (10 个文件)')),
  ).toHaveLength(2);
  expect(at.completed).toMatchObject([{ contentType: 'music', successCount: 25, failedCount: 0 }]);
  expect(new Set(await titles())).toEqual(new Set(['晚风']));
});

test('what the backend knows comes before the tags, and the tags before the name', async () => {
  // A blank title counts as none, so 歌0 is called like its file but keeps its album and duration.
  // 歌1 and 歌2 have no tags and end with duration 0; for 歌2 the backend's title replaces the file
  // name.
  at.backend.tagsOf = ({ path }) =>
    path.includes('歌0') ? { ...nobody, title: '  ', album: '来信', duration: 7 } : null;
  at.backend.recognise = ({ path }) =>
    path?.includes('歌2') ? { id: 5, title: '海边', albumCover: 'http://x/1' } : null;
  await scan(songs(3));
  expect(await titles()).toEqual(['某人 - 歌0', '某人 - 歌1', '海边']);
  const rows = await at.repository.getAllScraperMusic(-1);
  expect(
    rows.map(({ musicId, album, duration }) => `${musicId} ${album} ${duration}`).sort(),
  ).toEqual(['5 null 0', 'null null 0', 'null 来信 7']);
});

test('songs that the library has go into the chosen playlist with the new ones', async () => {
  at.backend.tagsOf = () => ({ ...nobody, duration: 9 });
  await scan(songs(2));
  await scan(songs(3), { collectionId: 4 });
  // The first scan named no playlist, so its two songs can get there only through the second scan.
  // The exact list also shows that no song is added twice.
  const collected = at.backend.collectedSongs.flatMap(([, list]) => list.map(({ path }) => path));
  expect(collected.sort()).toEqual(songs(3).map((name) => `made-up://音乐/${name}`));
});

test('when the backend refuses, the songs keep their own tags', async () => {
  at.backend.code = 200;
  at.backend.tagsOf = () => ({ ...nobody, title: '晚风', duration: 9 });
  await scan(songs(1));
  expect(await titles()).toEqual(['晚风']);
  expect(at.log).toContain('音乐刮削失败: 忙');
});

test('songs about which the backend could not be asked are asked about again', async () => {
  at.backend.tagsOf = () => ({ ...nobody, title: '晚风', duration: 9 });
  at.backend.failure = new Error('offline');
  await scan(songs(2));
  // The files are unchanged; only the backend answers again, and a restart is enough for the songs
  // to get their id.
  at.backend.failure = null;
  at.backend.recognise = () => ({ id: 5 });
  await scan(songs(2), { isRestart: true });
  await scan(songs(2), { isRestart: true });
  expect(at.backend.songs.map((batch) => batch.length)).toEqual([2, 2]);
  const [song] = await at.repository.getAllScraperMusic(-1);
  expect(song).toMatchObject({ musicId: 5, duration: 9 });
});

test('when the source goes away, the user hears of it, and the other tags are read later', async () => {
  const source = new MadeUpSource({ folders: { 音乐: songs(25) }, hasConnections: true });
  const place = { source, connectionId: 'c1', taskId: 't' };
  let probes = 0;
  at.backend.recognise = () => ({ id: 5 });
  at.backend.tagsOf = ({ path }) => {
    // The eighth probe finds the source gone, so seven songs are finished and the other 17 are not
    // even tried.
    if (++probes === 8) source.failure = new Error('away');
    // The dot keeps 歌20 to 歌24 out. A damaged file gives null just as a lost source does, but here
    // the source still answers, so the scan goes on and the song keeps its file's name.
    const isDamaged = path.includes('歌2.');
    return source.failure || isDamaged ? null : { ...nobody, title: '晚风', duration: 9 };
  };
  await scan([], { ...place, collectionId: 4 });
  expect(dialogHost.toast?.text).toBe('测试来源不再回答，刷新时会继续整理');
  const reported = at.backend.songReports.flatMap(([, list]) => list);
  expect([probes, reported.length]).toEqual([8, 7]);
  expect(await IncompleteScans.connectionOf('t')).toBe('c1');
  // The next scan knows of no playlist.
  expect(at.backend.collectedSongs.flatMap(([, list]) => list)).toHaveLength(25);

  source.failure = null;
  await scan([], { ...place, isRestart: true });
  // The restart probes the 25 - 7 = 18 songs that are left, including the one whose probe failed.
  expect(probes).toBe(8 + 18);
  expect((await titles()).filter((title) => title !== '晚风')).toEqual(['某人 - 歌2']);
  expect(await IncompleteScans.connectionOf('t')).toBeNull();
});

test('what the user corrects before its tags are read stays', async () => {
  const names = { title: '我的歌', artist: '我' };
  at.backend.recognise = () => ({ id: 5, title: '晚风', artist: '秦霜', album: '来信' });
  at.backend.tagsOf = (song) => {
    // The edit lands between the insertion of the row and the merging of the backend's answer. The
    // merge sees an artist that differs from the tags and keeps the user's title and artist, while
    // id, album and duration still come from the scan.
    if (song.path.includes('歌1')) void at.repository.updateScraperMusic({ ...song, ...names });
    return { ...nobody, title: '晚风', duration: 9 };
  };
  await scan(songs(2));
  expect(await titles()).toEqual(['我的歌', '晚风']);
  const song = await at.repository.getScraperMusicByPath('made-up://音乐/某人 - 歌1.flac');
  expect(song).toMatchObject({ ...names, musicId: 5, album: '来信', duration: 9 });
});

test('a scan reads the tags that an earlier one did not come to, and no others', async () => {
  at.backend.tagsOf = () => {
    // Closing during the first song makes the batch stop before its second one, so nothing is
    // sent, though all three rows are already stored under their file names.
    at.session.close();
    return null;
  };
  await scan(songs(3));
  expect(at.backend.songs).toEqual([]);
  expect(await titles()).toHaveLength(3);

  const { repository } = at;
  at = { ...(await startTestScanner()), repository };
  await scan(songs(3));
  expect(at.backend.songs.map((batch) => batch.length)).toEqual([3]);
  await scan(songs(4));
  expect(at.backend.songs).toHaveLength(2);
});

test('songs that are removed during their scan stay out, also on other phones', async () => {
  at.backend.recognise = () => ({ id: 5 });
  at.backend.tagsOf = ({ path }) => {
    // The removal happens after the row is stored, while its tags are read, so filtering before
    // the insertion could not catch it.
    if (path.endsWith('歌1.flac')) void RemovedFiles.remember('music', [path]);
    return null;
  };
  const source = new MadeUpSource({ folders: { 音乐: songs(2) }, hasConnections: true });
  await scan(songs(2), { source, connectionId: 'c1' });
  const reported = at.backend.songReports.flatMap(([, list]) => list.map(({ path }) => path));
  expect(reported).toEqual(['made-up://c1/音乐/某人 - 歌0.flac']);
});

test('a deleted song stays out until it is chosen again', async () => {
  await RemovedFiles.remember('music', ['made-up://音乐/某人 - 歌1.flac']);
  // A restart respects the removal, whereas a scan without that flag counts as choosing the folder
  // anew and brings the song back.
  await scan(songs(2), { isRestart: true });
  expect(await titles()).toEqual(['某人 - 歌0']);
  await scan(songs(2));
  expect(await titles()).toEqual(['某人 - 歌0', '某人 - 歌1']);
});

test('songs that were read wrongly before get their right names; what the user has corrected stays', async () => {
  const { repository, backend, scanner } = at;
  const song = (path: string, values: Partial<ScraperMusicEntity>) =>
    ScraperMusicEntity.create({ path, scraperType: 'samba', connectionId: 'c1', ...values });
  const old = { createdAt: 5, duration: 9, lyrics: '啦' };
  // The rows differ in what can be saved: a and b can be repaired from the wrong names themselves,
  // c has real accents and must stay, d and e need their files read, and f is edited during the
  // run.
  await repository.insertScraperMusicList([
    song('a', { title: '¹éÀ´µÄ¶É´¬', artist: 'ÐíÎ¡', album: 'Ê±¹â', ...old }),
    song('b', { title: '渡船', artist: '许巍', album: 'Ê±¹â', albumCover: 'mine', musicId: 7 }),
    song('c', { title: 'Jóga', artist: 'Björk' }),
    song('d/一首歌.aiff', { title: '\x01f-' }),
    song('e', { title: '\x01f-' }),
    song('f', { title: '¸è', artist: 'ÐíÎ¡' }),
  ]);
  backend.recognise = ({ title }) => (title === '归来的渡船' ? { id: 3, albumCover: 'new' } : null);
  backend.tagsOf = ({ path }) => {
    if (path === 'e') return null;
    // Just now, on the song's own page.
    void repository.updateScraperMusic(song('f', { title: '我的歌', artist: 'ÐíÎ¡' }));
    return { ...nobody, artist: '秦霜' };
  };
  // Not in the name of an account that may be of somebody else.
  await scanner.readMisreadSongs();
  // Nobody owns the data yet, so the run ends before it looks for songs.
  expect(backend.songs).toEqual([]);
  await dataOwner.claim({ userId: '1', userName: null }, repository);
  await scanner.readMisreadSongs();
  const rows = await repository.getAllScraperMusic(-1);
  const names = rows.map(({ path, title, artist, album }) => [path, title, artist, album].join());
  expect(names.sort()).toEqual([
    'a,归来的渡船,许巍,时光',
    'b,渡船,许巍,时光',
    'c,Jóga,Björk,',
    'd/一首歌.aiff,一首歌,秦霜,',
    'e,\x01f-,,',
    'f,我的歌,许巍,',
  ]);
  // A correction starts from the stored row, so creation time, duration and lyrics survive. Where
  // the backend knows nothing, as for b, the old id and cover stay.
  expect(rows.find(({ path }) => path === 'a')).toMatchObject({ musicId: 3, ...old });
  expect(rows.find(({ path }) => path === 'b')).toMatchObject({ musicId: 7, albumCover: 'mine' });
  // The account's copy gets them, too.
  const reported = backend.songReports.flatMap(([, list]) => list.map(({ title }) => title));
  // Of the four corrected rows only a and b have a music id, and only these are reported.
  expect(reported.sort()).toEqual(['归来的渡船', '渡船']);

  // The record is emptied so that only the second run counts. The file of e still cannot be read,
  // so it leads to no request.
  backend.songs.length = 0;
  await scanner.readMisreadSongs();
  expect(backend.songs).toEqual([]);
});

test('names that the user gave on this phone are not guessed at, however they look', async () => {
  const { repository, scanner } = at;
  await dataOwner.claim({ userId: '1', userName: null }, repository);
  // Both songs start with the same garbled title, but only the first is saved by hand; the second
  // shows that the run does correct such names.
  const songs = ['a', 'b'].map((path) => ScraperMusicEntity.create({ path, title: 'ÐíÎ¡' }));
  await repository.insertScraperMusicList(songs);
  await saveSong(songs[0]!, { title: 'ÀÉÈÔ', artist: 'Öö' }, { api: {} as never, repository });
  await scanner.readMisreadSongs();
  expect(await titles()).toEqual(['ÀÉÈÔ', '许巍']);
});
