import { beforeEach, expect, test } from 'vitest';
import { DownloadStatus, DownloadTaskEntity } from '../database/downloads/download-task-entity';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { type MemoryDatabase, openMemoryDatabase } from '../database/testing/open-memory-database';
import { recordingMirror } from '../database/testing/recording-mirror';
import { EpisodeCacheHelper } from '../episodes/episode-cache-helper';
import { SeasonFiles } from '../episodes/season-files';
import { setHost } from '../host/current';
import { HostError } from '../host/host';
import { MemoryHost } from '../host/memory-host';
import { EmbyRepositoryImpl } from '../media-servers/emby-repository-impl';
import { SourceError } from '../sources/source-driver';
import { MadeUpSource } from '../sources/testing/made-up-source';
import { dialogHost } from '../ui/dialogs/dialog-host';
import type { PlayerServices } from './player-services';
import { createVelmoraPlayer, type VelmoraPlayer } from './velmora-player';

const film = ScraperMediaEntity.create({
  path: 'samba://c1/films/a|b.mkv',
  title: 'A',
  mediaType: 'movie',
  mediaId: 7,
  scraperType: 'samba',
  connectionId: 'c1',
  thirdPartId: 'films/a|b.mkv',
});
const series = ScraperMediaEntity.create({
  ...film,
  path: 'samba://c1/show',
  mediaType: 'tv',
  season: 2,
  episode: 1,
  thirdPartId: 'show',
  thirdParentId: 'root',
});
const song = ScraperMusicEntity.create({ path: 'samba://c1/s.mp3', thirdPartId: 's.mp3' });

let host: MemoryHost;
let store: MemoryDatabase;
let source: MadeUpSource;
let player: VelmoraPlayer;
/** What the host was told, without the lines for its log. */
let calls: [method: string, args: unknown][];
/** What the backend was told, which refuses it all. */
let reports: string[];
let probe: unknown;

beforeEach(async () => {
  host = new MemoryHost({ files: { '/storage/a.mkv': 'film' } });
  setHost(host);
  calls = [];
  probe = '{}';
  host.handle('velmora_player', (method, args) => {
    if (method === 'logd' || method === 'loge') return null;
    calls.push([method, args]);
    return method.startsWith('parse') ? probe : null;
  });
  const { mirror, calls: told } = recordingMirror();
  reports = told;
  store = await openMemoryDatabase({ mirror });
  await store.repository.saveScraperMediaEntityList([film, series]);
  source = new MadeUpSource({ folders: {} });
  const { repository } = store;
  const findSource = (type: string | null) => (type ? source : null);
  const api = { getSeriesMediaInfo: () => Promise.reject(new Error('offline')) };
  const cache = new EpisodeCacheHelper(repository);
  const seasonFiles = new SeasonFiles({ api, repository, findSource, cache });
  player = createVelmoraPlayer({
    ...{ host, repository, findSource, seasonFiles },
    api: {} as PlayerServices['api'],
    mediaServers: new EmbyRepositoryImpl(host.device),
    events: { fire: () => {} },
  });
});

const ask = (method: string, args: unknown) => host.call('velmora_player', method, args);
const mapOf = (row: ScraperMediaEntity) => ({ ...ScraperMediaEntity.toMap(row) });

test('plays a library file, or one episode of a series row', async () => {
  await player.playScraperMedia(film);
  await player.playScraperMediaOnEpisode(series, { fileId: 'show/3.mkv', episode: 3 });
  expect(calls).toEqual([
    ['playScraperMedia', mapOf(film)],
    [
      'playScraperMedia',
      { ...mapOf(series), thirdParentId: 'show', thirdPartId: 'show/3.mkv', episode: 3 },
    ],
  ]);
});

test('a row without a file reaches neither host nor questions; plain addresses leave them alone', async () => {
  await expect(player.playScraperMedia({ ...film, thirdPartId: null })).rejects.toThrow();
  await player.play('http://a/b.mkv');
  await player.playWithHeader('http://a/b.mkv', { 'User-Agent': 'x', Range: null, Length: 5 });
  await player.playWithHeader('http://a/b.mkv', {});
  expect(calls.map(([, args]) => args)).toEqual([
    { url: 'http://a/b.mkv' },
    { url: 'http://a/b.mkv', header: '{"User-Agent":"x","Length":"5"}' },
    { url: 'http://a/b.mkv', header: '' },
  ]);
  await expect(ask('getHistory', mapOf(film))).rejects.toMatchObject({ code: 'not_implemented' });
});

test('only a player that is missing fails towards the page', async () => {
  host.handle('velmora_player', (method) => {
    if (method === 'play') throw new HostError('broken', 'no decoder');
    if (method !== 'loge') throw new HostError('not_implemented');
  });
  await player.play('x');
  await expect(player.playScraperMedia(film)).rejects.toMatchObject({ code: 'not_implemented' });
});

test('the address comes from the source, and answers of different kinds stay apart', async () => {
  await player.playScraperMedia(film);
  const answers: (() => string | null)[] = [
    () => 'smb://x',
    () => '',
    () => null,
    () => {
      throw new SourceError('refused', '播放失败: http://x/a?access_token=abcdef0123456789');
    },
  ];
  const given: unknown[] = [];
  for (const answer of answers) {
    source.playAddress = async () => answer();
    given.push(await ask('getPlayUrl', mapOf(film)));
  }
  expect(given).toEqual(['smb://x', '', null, '']);
  expect(dialogHost.toast?.text).toMatch(/^播放失败: .*access_token=(?!abcdef)/);

  source.playAddress = async () => {
    throw new Error('GET http://x/a?access_token=abcdef0123456789 failed');
  };
  const failure = ask('getPlayUrl', mapOf(film));
  await expect(failure).rejects.toThrow(/^GET .*access_token=(?!abcdef).* failed$/);
  expect(await ask('getPlayUrl', { path: film.path })).toBe('');
  expect(await ask('getPlayUrl', { ...mapOf(film), scraperType: null })).toBe('');
});

const saveDownload = (connectionId: string) =>
  store.repository.saveDownloadTask(
    DownloadTaskEntity.create({
      mediaPath: film.path,
      mediaTitle: 'A',
      scraperType: 'samba',
      connectionId,
      thirdPartId: film.thirdPartId,
      fileName: 'a.mkv',
      localPath: '/storage/a.mkv',
      status: DownloadStatus.completed,
      downloadedBytes: 4,
      totalBytes: 4,
      createdAt: 1,
      updatedAt: 1,
    }),
  );

test('a finished download is played first, but only that of the same connection', async () => {
  await player.playScraperMedia(film);
  await saveDownload('c2');
  expect(await ask('getPlayUrl', mapOf(film))).toBe(film.thirdPartId);
  await saveDownload('c1');
  expect(await ask('getPlayUrl', mapOf(film))).toBe('/storage/a.mkv');
  host.fileContents.clear();
  expect(await ask('getPlayUrl', mapOf(film))).toBe(film.thirdPartId);
});

test('logins go to the host only for sources that need one', async () => {
  await player.playScraperMedia(film);
  expect(await ask('getDeviceConnection', mapOf(film))).toBe('');
  Object.assign(source, { playLogin: async () => ({ username: 'me', password: null }) });
  expect(await ask('getDeviceConnection', mapOf(film))).toBe('{"username":"me","password":null}');
});

test('a position is kept and reported under the id of its connection', async () => {
  await player.playScraperMedia(film);
  expect(await ask('getHistory', mapOf(film))).toBe(0);
  expect(await ask('saveHistory', { ...mapOf(film), duration: 9 })).toBeNull();
  await ask('saveHistory', { ...mapOf(film), position: 61_000, duration: 90_000 });
  await expect.poll(() => ask('getHistory', mapOf(film))).toBe(61_000);
  expect(store.events).toHaveLength(1);
  const [name, report] = reports[0]!.split(/ (.*)/s);
  expect([name, JSON.parse(report!)]).toMatchObject([
    'saveOrUpdateMediaHistory',
    {
      mediaPath: film.path,
      appUserId: 'c1',
      scraperType: 'samba',
      watchDuration: 61_000,
      totalDuration: 90_000,
      deviceInfo: 'phone',
      mediaId: 7,
      episode: 1,
    },
  ]);
});

test('a download goes on where it was left, also when its film has left the library', async () => {
  await saveDownload('c1');
  await player.playScraperMedia(film);
  const leaveAt = (position: number) =>
    ask('saveHistory', { ...mapOf(film), position, duration: 90_000 });
  const goesOnAt = (position: number) =>
    expect.poll(() => ask('getHistory', mapOf(film))).toBe(position);
  await leaveAt(40_000);
  await goesOnAt(40_000);
  await store.repository.deleteScraperMediaByPath(film.path);
  await goesOnAt(40_000);
  await leaveAt(50_000);
  await goesOnAt(50_000);
  await store.repository.clearAllScraperMediaHistory(true);
  await goesOnAt(0);
});

test('a series goes on with the episode that was watched last', async () => {
  await player.playScraperMedia(series);
  const episode = (number: number) => ({
    ...mapOf(series),
    episode: number,
    thirdPartId: `show/${number}.mkv`,
  });
  await ask('saveHistory', { ...episode(2), position: 5000, duration: 9000 });
  await expect.poll(() => ask('getHistory', episode(2))).toBe(5000);
  expect(await ask('getHistory', episode(3))).toBe(0);
  expect(await ask('getHistory', { ...episode(2), season: 1 })).toBe(0);
  const stored = await store.repository.getScraperMediaHistoryWithPath(series.path);
  expect(stored?.history).toMatchObject({
    thirdPartId: 'show',
    episodeThirdPartId: 'show/2.mkv',
    season: 2,
  });
});

test('the play list holds the files of the played season; a film has none', async () => {
  source.folders.show = ['Show.S02E02.mkv', 'Show.S02E01.mkv', 'Show.S01E01.mkv'];
  await player.playScraperMedia(series);
  const listed = async (map: object) => {
    const texts = (await ask('getPlayList', map)) as string[];
    return texts.map((text) => JSON.parse(text));
  };
  const played = { ...mapOf(series), thirdParentId: 'show', thirdPartId: 'show/Show.S02E01.mkv' };
  const entry = (episodeNumber: number) => ({
    name: `第${episodeNumber}集`,
    originFileName: `第${episodeNumber}集`,
    thirdPartId: `show/Show.S02E0${episodeNumber}.mkv`,
    seasonNumber: 2,
    episodeNumber,
  });
  expect(await listed(played)).toEqual([entry(1), entry(2)]);
  expect(await listed({ ...played, path: 'samba://c1/a.mkv' })).toMatchObject([
    { thirdPartId: played.thirdPartId },
  ]);
  expect(await listed(mapOf(film))).toEqual([]);
});

test('media tags find their file, whatever its name holds', async () => {
  const tagOf = async (path: string) =>
    (await store.repository.getScraperMediaByPath(path))?.tag ?? null;
  await player.playScraperMedia(series);
  await player.playScraperMedia(film);
  host.emit('parse_media_info', 7);
  host.emit('parse_media_info', 'no tag');
  host.emit('parse_media_info', `${film.path}|4K HEVC|more`);
  host.emit('parse_media_info', `${series.path}|HD`);
  await expect.poll(() => tagOf(series.path)).toBe('HD');
  expect(await tagOf(film.path)).toBe('4K HEVC');
  host.emit('parse_media_info', `${film.path}|`);
  await expect.poll(() => tagOf(film.path)).toBeNull();
});

test('a probe is kept for the row, also when it cannot be read', async () => {
  probe = '{"videos":[{"width":"1920"}]}';
  const info = await player.parseMedia(series, { thirdPartId: 'show/1.mkv' });
  expect(info).toMatchObject({ videos: [{ width: '1920', format: null }], audios: null });
  expect(calls).toEqual([['parseMedia', { playUrl: 'show/1.mkv' }]]);
  expect(await store.repository.getZelMediaDetailInfo(series.path)).toEqual(info);

  probe = '{"videos":[{"width":1920}]}';
  await expect(player.parseMedia(series)).rejects.toThrow('text expected');
  expect(await store.repository.getZelMediaDetailInfo(series.path)).toBeNull();
});

test('a song that starts asks its source for one address; a scan keeps none', async () => {
  const asked: unknown[] = [];
  source.playAddress = async (_, options) => `x${asked.push(options?.purpose)}`;
  const remote = { ...song, scraperType: 'samba' };
  await player.parseMusic(remote, { purpose: 'scan' });
  await player.parseMusic(remote);
  expect(await player.getMusicPlayUrl(remote)).toEqual({ url: 'x2' });
  expect(await player.getMusicPlayUrl(remote)).toEqual({ url: 'x3' });
  expect(asked).toEqual(['scan', undefined, undefined]);
});

test('a probe says why it failed; probes of addresses and songs answer nothing', async () => {
  source.playAddress = async () => '';
  await expect(player.parseMedia(film)).rejects.toThrow(
    'Failed to parse media, _getPlayUrl is null !!!',
  );
  expect(await player.parseMusic({ ...song, scraperType: 'samba' })).toBeNull();
  dialogHost.toasts = [];
  source.playAddress = async () => {
    throw new SourceError('signedOut', '未找到登录信息');
  };
  await expect(player.parseMedia(film)).rejects.toThrow('未找到登录信息');
  // Nobody has asked for anything.
  expect(dialogHost.toasts).toEqual([]);
  expect(calls).toEqual([]);

  source.playAddress = async () => 'x';
  probe = 5;
  await expect(player.parseMedia(film)).rejects.toThrow('Invalid response type from native');
  expect(await player.parseMediaWithPlayUrl('x')).toBeNull();
  probe = '{"title":"T","duration":"3"}';
  expect(await player.parseMusic({ ...song, scraperType: 'samba' })).toBeNull();
  probe = '{"title":"T","duration":3000}';
  expect(await player.parseMusic({ ...song, scraperType: 'samba' })).toMatchObject({
    title: 'T',
    artist: null,
    duration: 3000,
  });
  host.handle('velmora_player', () => {
    throw new HostError('io', 'broken file');
  });
  await expect(player.parseMedia(film)).rejects.toThrow('Failed to parse media: broken file');
});

test('of a song without an address it is known whether the file is gone, or the way to it cut', async () => {
  const why = async (error: Error | null, isThere = true) => {
    source.playAddress = async () => {
      if (error) throw error;
      return null;
    };
    Object.assign(source, { isConnected: async () => isThere });
    return player.getMusicPlayUrl({ ...song, scraperType: 'samba' });
  };
  const gone = { isGone: true, reason: '文件不存在' };
  const cut = { isGone: false, reason: '无法读取文件，请检查网络' };
  expect(await why(null)).toEqual(gone);
  expect(await why(new SourceError('refused', '获取文件信息失败'))).toEqual(gone);
  // Of a share whose server or disk is away, all files seem to be missing.
  expect(await why(null, false)).toEqual(cut);
  expect(await why(new SourceError('unreachable', 'ECONNRESET'))).toEqual(cut);
  expect(await why(new TypeError('fetch failed'))).toEqual(cut);
  const signedOut = new SourceError('signedOut', '登录已失效');
  expect(await why(signedOut)).toEqual({ isGone: false, reason: '登录已失效' });
  source.folders[''] = ['s.mp3'];
  expect(await why(null)).toEqual(cut);
});
