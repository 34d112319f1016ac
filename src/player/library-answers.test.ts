/*
 * Asks the player the questions that the host's side puts to it, by method name over the
 * velmora_player channel, and checks the answers. The drives are started once for all tests, while
 * the settings are made anew before each. A test first plays a film, either a file put on a
 * signed-in drive or a library row with a known title, and then asks about it. Prepared faults
 * replace single answers of a drive or the backend, to show what is remembered and what is asked
 * again.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { catalogue } from '../../standins/backend/titles/catalogue';
import type { DriveType } from '../app/app-user-id-manager';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import type { SourceEntry } from '../sources/source-driver';
import { startDrives, type TestDrives } from '../sources/testing/drive-fixture';
import { readWholeFolder } from '../sources/whole-folder';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { createVelmoraPlayer } from './velmora-player';

/** The player's questions about films of the drives, over their stand-ins and the backend's. */
let at: TestDrives;
/** The player's own settings. */
let settings: Record<string, unknown>;

beforeAll(async () => {
  at = await startDrives();
});
afterAll(() => at.close());
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  dialogHost.toasts = [];
  settings = { getDefDefinition: '4', isDefinitionOriginFirst: true };
  // Reads `settings` when it is called, so a test may change a setting between two questions. A
  // method without an entry answers null, as if it was never set.
  const answer = (method: string) => settings[method] ?? null;
  at.host.handle('velmora_player', answer);
  at.host.handle('global_settings', answer);
});

/** Puts a film with these files around it on a drive, and plays it. */
async function play(type: DriveType, api: string, name: string, beside: string[] = []) {
  // The drive hands out its own ids, so the files are added first and their ids are then read back
  // from the listings.
  const source = await at.signIn(type);
  const folder = `${name}的文件夹`;
  await at.addFiles(api, [`${folder}/${name}.mkv`, ...beside.map((file) => `${folder}/${file}`)]);
  // Without an id the listing begins at the top of the drive, where the film's folder is found.
  const first = { connectionId: '', thirdPartId: null };
  const find = (entries: SourceEntry[], wanted: string) =>
    entries.find((entry) => entry.name === wanted)!.thirdPartId;
  const folderId = find(await readWholeFolder(source, first), folder);
  const files = await readWholeFolder(source, { ...first, thirdPartId: folderId });
  const film = ScraperMediaEntity.create({
    path: `${type}://${folder}/${name}.mkv`,
    thirdPartId: find(files, `${name}.mkv`),
    scraperType: type,
    mediaType: 'movie',
    title: name,
  });
  await start(film);
  // The map is a plain copy of the film's fields, the form in which the player names a film in its
  // questions.
  return { film, folderId, map: { ...ScraperMediaEntity.toMap(film) } };
}

async function start(film: ScraperMediaEntity): Promise<void> {
  const { host, repository, backend: api, sources } = at;
  // No season files are kept and none are looked for, so these tests do not depend on them.
  const seasonFiles = { kept: async () => [], isOld: async () => false, find: vi.fn() };
  await createVelmoraPlayer({
    ...{ host, repository, api, seasonFiles },
    findSource: sources.find,
  }).playScraperMedia(film);
}

/**
 * Plays the host's part: the call goes from the host into the app, the other way round than the
 * answers prepared above.
 */
const ask = (method: string, args: object) => at.host.call('velmora_player', method, args);
const askJson = async (method: string, args: object) =>
  JSON.parse(String(await ask(method, args))) as Record<string, unknown>;

// Titles and sizes belong together by position: for 123, 1080p has definition 4 and 720p has 3.
test.each([
  ['123', 'pan123ApiAddress', ['1080p', '720p'], [4, 3]],
  ['guangya', 'guangyaApiAddress', ['高清'], [3]],
  ['aliyun', 'aliyunApiAddress', ['HD'], [3]],
] as const)('%s: a film is offered with its smaller versions', async (type, api, titles, sizes) => {
  const { map } = await play(type, api, '清晰');
  const info = await askJson('getPlayUrlInfo', map);
  // The order of the keys is checked as well, not just their presence.
  expect(Object.keys(info)).toEqual(['fileName', 'multiTrackList', 'videoUrl', 'downloadUrl']);
  expect(info.downloadUrl).toMatch(/^http/);
  const streams = info.videoUrl as Record<string, unknown>[];
  expect(streams.map(({ title }) => title)).toEqual(titles);
  expect(streams.map(({ definition }) => definition)).toEqual(sizes);
});

test('the 115 drive is asked only for what the settings want, and for the rest later', async () => {
  const { map } = await play('115', 'pan115ApiAddress', '清晰');
  const definitions = ({ videoUrl }: Record<string, unknown>) =>
    (videoUrl as { definition: number }[] | null)?.map(({ definition }) => definition) ?? null;

  // The setting asks for definition 4 with the original first, so both a smaller version and the
  // file's own address are fetched.
  const both = await askJson('getPlayUrlInfo', map);
  // The stream that is the file itself is left out.
  expect(definitions(both)).toEqual([3]);
  expect(both).toMatchObject({ fileName: '清晰.mkv', multiTrackList: [] });
  expect(both.downloadUrl).toMatch(/^http/);

  // The original no longer comes first, so its address is left out and only the smaller version is
  // fetched.
  settings.isDefinitionOriginFirst = false;
  const smaller = await askJson('getPlayUrlInfo', map);
  expect([definitions(smaller), smaller.downloadUrl]).toEqual([[3], null]);

  // Now only the file itself is wanted, and the smaller versions are not fetched.
  settings.getDefDefinition = '100';
  const file = await askJson('getPlayUrlInfo', map);
  expect([definitions(file), file.downloadUrl]).toEqual([null, expect.stringMatching(/^http/)]);

  const { scraperType, thirdPartId } = map;
  // The late question brings the streams; the file's address comes only when initDownloadUrl is
  // set, as in the next one.
  const late = await askJson('delayInitAllPlayUrlInfo', { scraperType, thirdPartId });
  expect([definitions(late), late.downloadUrl]).toEqual([[3], null]);
  const rest = { scraperType, thirdPartId, initDownloadUrl: true };
  expect((await askJson('delayInitAllPlayUrlInfo', rest)).downloadUrl).toMatch(/^http/);
  // A 115 file asked about as one of 123 gets a bare text instead of JSON, so this goes through
  // `ask`.
  expect(await ask('delayInitAllPlayUrlInfo', { ...rest, scraperType: '123' })).toBe('');
});

test('the Baidu drive has smaller versions for members, and an error makes nobody a stranger', async () => {
  const { map } = await play('baidu', 'baiduApiAddress', '会员');
  const drive = at.control('baiduApiAddress');
  // Replaces one answer about the account; after that the drive answers by itself again.
  const answer = (body: object) => drive.setFault({ path: '/rest/2.0/xpan/nas', times: 1, body });
  // An error says nothing about membership: this film has no smaller versions now, but the user
  // must not be remembered as no member.
  await answer({ errno: 2 });
  expect(await askJson('getPlayUrlInfo', map)).toMatchObject({ videoUrl: null });
  await answer({ errno: 0, vip_type: 2 });
  // The prepared answer serves the first round only. The second still offers both versions,
  // because the membership was kept.
  for (const _ of ['asked', 'remembered']) {
    const info = await askJson('getPlayUrlInfo', map);
    expect(info.downloadUrl).toMatch(/&access_token=/);
    expect(info.videoUrl).toMatchObject([
      { title: '720P', definition: 3, url: expect.stringContaining('type=M3U8_AUTO_720') },
      { title: '480P', definition: 2 },
    ]);
  }
});

test('one stream that cannot be read is left out, and a file without streams plays itself', async () => {
  const { map } = await play('115', 'pan115ApiAddress', '坏流');
  settings.isDefinitionOriginFirst = false;
  const drive = at.control('pan115ApiAddress');
  const stream = { url: 'http://a/b', definition: 2 };
  // Sets the list of streams for the next question only.
  const answerWith = (video_url: unknown) =>
    drive.setFault({
      path: '/open/video/play',
      times: 1,
      body: { state: true, data: { video_url } },
    });
  // The first stream has a number for its url and the third is the file itself, so just the middle
  // one is left. One bad entry must not cost the others.
  await answerWith([{ ...stream, url: 7 }, stream, { ...stream, definition: 100 }]);
  expect((await askJson('getPlayUrlInfo', map)).videoUrl).toMatchObject([stream]);
  // When nothing is left, videoUrl is null rather than an empty list, and the player takes the
  // file's own address.
  await answerWith([{ ...stream, definition: 100 }]);
  expect(await askJson('getPlayUrlInfo', map)).toMatchObject({
    videoUrl: null,
    downloadUrl: expect.stringMatching(/^http/),
  });
});

test.each([
  ['115', 'pan115ApiAddress'],
  ['123', 'pan123ApiAddress'],
  ['guangya', 'guangyaApiAddress'],
  ['aliyun', 'aliyunApiAddress'],
  ['baidu', 'baiduApiAddress'],
] as const)('%s: the folder of a film shows its subtitles and folders', async (type, api) => {
  // Only the folder and the .SRT should be listed: endings count in capitals too, .ass.bak does
  // not end in a subtitle type, and another video is not offered.
  const beside = ['海.1995.SRT', '海.ass.bak', '字幕/', '另一部.mkv'];
  const { film, folderId } = await play(type, api, '海.1995', beside);
  // No folder is named here, only the playing file; this is used again below to let the drive find
  // the folder.
  const about = { scraperType: type, scraperThirdPartId: film.thirdPartId, scraperPath: film.path };
  const asked = { ...about, thirdPartId: folderId };
  const listed = (await ask('getExternalSubFileList', asked)) as string[];
  const entries = listed.map((text) => JSON.parse(text));
  expect(entries.map(({ fileName, isDir }) => [fileName, isDir])).toEqual([
    ['字幕', true],
    ['海.1995.SRT', false],
  ]);
  // Only the last ending is cut from 海.1995.mkv, so the year stays in the name.
  expect(entries[1]).toMatchObject({ extType: type, videoBaseName: '海.1995' });
  // For this method thirdPartId is the file to read, where the listing took it as the folder.
  const wanted = { ...about, thirdPartId: entries[1].thirdPartId };
  expect(await ask('getExternalSubFilePath', wanted)).toMatch(/^http/);

  // Where the player does not know the folder, the drive tells it.
  expect(await ask('getExternalSubFileList', about)).toEqual(listed);
});

/** A row of the library that has a match, without a file to play. */
async function matched(mediaType: 'movie' | 'tv', place: Partial<ScraperMediaEntity> = {}) {
  const { title } = catalogue.find((known) => known.title.type === mediaType)!;
  const path = `webdav://c/${mediaType}`;
  const row = ScraperMediaEntity.create({
    ...{ path, thirdPartId: 'x', mediaType, mediaId: title.id, title: title.name },
    ...place,
  });
  // Later questions name just the path; the row saved under it supplies the rest.
  await at.repository.saveScraperMediaEntityList([row]);
  await start(row);
  return { path, name: title.name };
}

test('subtitles of the backend are found, matched and fetched; the library tells what is missing', async () => {
  const { path, name } = await matched('movie');
  // An id of 0 counts as unknown, so the real one has to come from the library row.
  const hits = (await ask('searchOnlineSubtitle', { path, name, mediaId: 0 })) as string[];
  const [hit] = hits.map((text) => JSON.parse(text));
  expect(hit).toMatchObject({ subtitleName: `${name}.zh.srt`, fileId: '1', language: 'zh' });
  // The whole hit is sent back, since the subtitle id alone is not enough, as the last check of
  // this test shows.
  const detail = await askJson('getOnlineSubtitleDetail', { ...hit, path, mediaName: name });
  expect(detail).toMatchObject({ code: 200, subtitleId: hit.subtitleId, transferStatus: 1 });
  expect(await (await fetch(String(detail.url))).text()).toContain('第 1 句字幕');
  expect(await askJson('matchOnlineSubtitle', { path })).toMatchObject({
    code: 200,
    format: 'srt',
  });

  // Without a name there is nothing to search for: an empty list, not an error.
  expect(await ask('searchOnlineSubtitle', { path })).toEqual([]);
  const nobody = { code: 201, message: '缺少影片信息，无法匹配', url: '', sourceUrl: '' };
  // No row lies under this path, so neither title nor type is known.
  expect(await askJson('matchOnlineSubtitle', { path: 'webdav://c/unknown' })).toEqual(nobody);
  expect(await askJson('getOnlineSubtitleDetail', { path, subtitleId: 1 })).toMatchObject({
    code: 402,
  });
});

test('a subtitle of the phone is checked, and given to everybody when there is none yet', async () => {
  // The row has a season but no episode, so the episode must come with the question.
  const { path } = await matched('tv', { season: 1 });
  const { fileContents } = at.host;
  // The ending is in capitals and must still be accepted.
  fileContents.set('/s/好.SRT', new TextEncoder().encode('1\n00:00:01,000 --> 00:00:02,000\n嗨'));
  // 1,048,577 bytes, one more than a mebibyte.
  fileContents.set('/s/大.srt', new Uint8Array(1024 * 1024 + 1));
  // Small enough to pass the size check, but the whole name is .srt, which does not count as an
  // ending.
  fileContents.set('/s/.srt', new Uint8Array(1));
  const upload = (localFilePath: string, episode = 7) =>
    askJson('uploadLocalSubtitle', { path, localFilePath, episode });
  for (const [file, message] of [
    ['https://a/b.srt', '无效本地路径'],
    ['/s/没有.srt', '文件不存在'],
    ['/s/大.srt', '文件大小不合法'],
    ['/s/.srt', '后缀不支持'],
  ]) {
    expect(await upload(file!)).toEqual({ code: 403, message });
  }
  // Episode 0 means unknown, and the row has none either, so the file cannot be assigned to
  // anything.
  expect(await upload('/s/好.SRT', 0)).toEqual({ code: 402, message: '缺少影片信息，无法上传' });
  // The backend already has a match for this episode, so the file is not sent.
  expect(await upload('/s/好.SRT')).toMatchObject({ code: 200, message: '已有匹配，跳过上传' });

  // For one request the backend says it has no match, which opens the way for the upload.
  const match = { path: '/mediaplay/subtitle/v2/match', times: 1, body: { code: 201 } };
  await at.control('mediaApiAddress').setFault(match);
  const stored = await upload('/s/好.SRT');
  expect(stored.code).toBe(200);
  // Fetching the returned address proves that the content itself arrived.
  expect(await (await fetch(String(stored.url))).text()).toContain('嗨');
});

test('intro and credits are asked for once', async () => {
  const { path } = await matched('tv', { season: 1, episode: 2 });
  const backend = at.control('mediaApiAddress');
  const found = {
    introStartMs: 2000,
    introEndMs: 5000,
    creditsStartMs: 95_000,
    creditsEndMs: 100_000,
  };
  const asked = { path, durationMs: 100_000 };
  const none = { introStartMs: -1, introEndMs: -1, creditsStartMs: -1, creditsEndMs: -1 };
  // Without a duration the answer is -1 throughout, and the count at the end shows that the
  // backend was not asked.
  expect(await ask('getSmartSkipInfo', { path })).toEqual(none);
  // A failed request gives the same empty answer but must not be remembered, or the next question
  // would find nothing.
  await backend.setFault({ path: '/mediaplay/media/getMediaTimestamp', times: 1, status: 500 });
  expect(await ask('getSmartSkipInfo', asked)).toEqual(none);
  expect(await ask('getSmartSkipInfo', asked)).toEqual(found);
  expect(await ask('getSmartSkipInfo', asked)).toEqual(found);
  const requests = await backend.requests({ path: '/mediaplay/media/getMediaTimestamp' });
  // Four questions, two requests: the failed one and the one that succeeded. The last answer came
  // from what was kept.
  expect(requests).toHaveLength(2);
});
