/*
 * Tests the player from both its ends: `app` stands for the app, which answers questions, and
 * `layer` for the view in the page, whose orders gather in `shown`. A test first sets the app's
 * answers, then starts a film through `player()`, and waits until the view has been told. What the
 * view reports goes back through the `player` channel with the `id` from `load`. Two tests need no
 * server and call the playback functions directly.
 */
import { cpSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { HostError } from '../../src/host/host';
import { SocketChannels } from '../../src/host/socket-channels';
import type { ConnectedHost } from '../../src/host/socket-host';
import { Reply } from '../../standins/frame/reply';
import { StandinServer } from '../../standins/frame/server';
import { appFolders } from '../folders';
import type { RunningServer } from '../server';
import { connectTo, placeOf, startTestServer } from '../test-place';
import { libraryPlayback } from './library-playback';
import type { PanelText } from './menus';
import { servePlayer } from './player';
import { servePlayerSettings } from './player-settings';
import { Probes } from './probes';
import { serverPlayback } from './server-playback';

const film = '/电影/远星：启程 (2019)/远星：启程 (2019) 720p.webm';
const storedFilm = fileURLToPath(new URL(`../../standins/media${film}`, import.meta.url));
/**
 * The path holds a bar on purpose: the same sign parts the key from the streams in the events of
 * `parse_media_info`.
 */
const media = { path: 'webdav://c1/a|b.webm', title: 'A', mediaType: 'movie', thirdPartId: 'x' };

let server: RunningServer;
let app: ConnectedHost;
let layer: SocketChannels;
/** What the view in the page was told. */
let shown: [method: string, args: Record<string, unknown>][];

beforeEach(async () => {
  server = await startTestServer();
  const probes = new Probes(server);
  server.onClose(() => probes.close());
  const settings = servePlayerSettings(server);
  const shares = { find: async () => null };
  servePlayer(server, { probes, settings, shares, isMetered: () => false, patience: 1500 });
  app = await connectTo(server);
  shown = [];
  layer = new SocketChannels(placeOf(server), '/layer');
  // The handler is set before the greeting is awaited, so nothing that the view is told can slip
  // by.
  layer.methodChannel('player').setHandler((method, args) => {
    shown.push([method, args as Record<string, unknown>]);
  });
  await layer.greeted;
});
afterEach(async () => {
  layer.close();
  app.close();
  await server.close();
});

const player = () => app.methodChannel('velmora_player');
/**
 * Finds the first order of that name, so a test that looks for a later one must empty `shown`
 * before.
 */
const told = (method: string) => shown.find(([name]) => name === method)?.[1];
/**
 * The film's data come only after the app has been asked, so the call that starts it may return
 * earlier than `load` arrives.
 */
const loaded = async () => {
  await expect.poll(() => told('load')).toBeDefined();
  return told('load')!;
};

/** The app answers these questions and knows no others. */
function answer(answers: Record<string, unknown>): [method: string, args: unknown][] {
  const asked: [string, unknown][] = [];
  player().setHandler((method, args) => {
    // Noted before anything is thrown, so questions that the app refuses are in the list too.
    asked.push([method, args]);
    if (!(method in answers)) throw new HostError('not_implemented');
    // An Error among the answers is thrown instead of returned. The answer is read anew for each
    // question, so a getter can change it during a test.
    if (answers[method] instanceof Error) throw answers[method];
    return answers[method];
  });
  return asked;
}

test('asks the app for everything, plays what it gets, and tells positions and streams', async () => {
  cpSync(storedFilm, server.storageFolder + film);
  const asked = answer({
    getPlayUrl: appFolders.storage + film,
    getHistory: 7000,
    saveHistory: null,
  });
  const tags: unknown[] = [];
  // Listens before the film starts, or the event could be missed.
  app.eventChannel('parse_media_info').listen((event) => tags.push(event));
  await player().invoke('playScraperMedia', media);
  const { id, address, position } = await loaded();
  expect(position).toBe(7000);
  // The page's address has each part of the path encoded; decoded, it is the app's path behind
  // "/files".
  expect(decodeURIComponent(String(address))).toBe(`/files${appFolders.storage}${film}`);
  await expect.poll(() => tags).toEqual([`${media.path}|1280x720 VP9 Opus`]);

  const view = layer.methodChannel('player');
  await view.invoke('position', { id, position: 9000, duration: 26_000 });
  // The app gets back the whole map that it gave, with the times added and episode 0, as this film
  // has none.
  await expect
    .poll(() => asked.at(-1))
    .toEqual(['saveHistory', { ...media, episode: 0, position: 9000, duration: 26_000 }]);
  // Sorted, so the order of asking does not matter. The device connection and the play list were
  // asked for as well, though `answer` refused both.
  const questions = asked.map(([method]) => method).sort();
  expect(questions).toEqual([
    'getDeviceConnection',
    'getHistory',
    'getPlayList',
    'getPlayUrl',
    'saveHistory',
  ]);
});

test('sends logins and headers along with the addresses of servers', async () => {
  answer({
    getPlayUrl: 'http://127.0.0.1:9/a.mkv',
    getDeviceConnection: '{"username":"me","password":"密"}',
  });
  // Undoes what `pageAddress` does: behind "/proxy/" stands the address as JSON in base64url.
  const request = (address: unknown) =>
    JSON.parse(Buffer.from(String(address).slice('/proxy/'.length), 'base64url').toString());
  await player().invoke('playScraperMedia', media);
  // The password is not ASCII: the login is encoded from its UTF-8 bytes.
  expect(request((await loaded()).address)).toEqual({
    url: 'http://127.0.0.1:9/a.mkv',
    headers: { authorization: `Basic ${Buffer.from('me:密').toString('base64')}` },
  });

  // Without this, `loaded` would find the first film's order at once.
  shown = [];
  await player().invoke('play', {
    url: 'http://127.0.0.1:9/b.mkv?k=1',
    header: '{"Referer":"x","X-Emby-Token":"t"}',
  });
  // The header text has become an object, and only the token is listed as secret, not the Referer.
  expect(request((await loaded()).address)).toEqual({
    url: 'http://127.0.0.1:9/b.mkv?k=1',
    headers: { Referer: 'x', 'X-Emby-Token': 't' },
    secretHeaders: ['X-Emby-Token'],
  });
  // The title is the last part of the address without its query, where a key may stand.
  expect(told('open')?.title).toBe('b.mkv');
});

test('at the end of an episode the next one of the list follows, asked for in the same way', async () => {
  // The id goes into the address, so the address shows for which episode the app was asked. The
  // play list comes as one JSON text for each episode.
  const ask = vi.fn(async (method: string, map: unknown): Promise<unknown> => {
    const { thirdPartId } = map as Record<string, unknown>;
    if (method === 'getPlayUrl') return `http://drive.test/${thirdPartId}`;
    const episode = (id: string, episodeNumber: number) =>
      JSON.stringify({ thirdPartId: id, seasonNumber: 2, episodeNumber });
    return method === 'getPlayList' ? [episode('e1', 1), episode('e2', 2)] : null;
  });
  // `scraperType` picks the user agent from `agents`; the next episode must keep it to get the
  // same header.
  const series = { ...media, mediaType: 'tv', scraperType: '115', season: 2 };
  const played = { ...series, thirdPartId: 'e1', episode: 1 };
  const next = await libraryPlayback(played, ask, { agents: { 115: 'app' } }).next();
  expect(next?.subtitle).toBe('第2季 第2集');
  expect(await next?.address).toEqual({
    url: 'http://drive.test/e2',
    headers: { 'user-agent': 'app' },
  });
  // e2 is the last of the list, so nothing follows.
  expect(await next?.next()).toBeNull();
});

test('an episode of a media server brings subtitles and skips, and its server follows it', async () => {
  const asked = answer({
    getEmbyPlayUrl: {
      ...{ playUrl: 'http://127.0.0.1:9/a.mp4', playbackPositionMs: 3000, AuthHeader: 'Emby x' },
      subtitles: [{ fileName: '中文.srt', format: 'srt', url: 'http://127.0.0.1:9/a.srt' }],
    },
    ...{ getEmbyIdList: ['e1', 'e2'], getEmbyNameList: ['一', '二'] },
    ...{
      getEmbyIntroStart: 2_000_000,
      getEmbyIntroEnd: 5_000_000,
      getEmbyCreditsStart: 17_000_000,
    },
    ...{ startEmbyPlay: null, embyPlayProcess: null, stopEmbyPlay: null },
  });
  await player().invoke('playEmby', { itemId: 's', episodeId: 'e1', name: '一', type: '' });
  const { id, position } = await loaded();
  expect(position).toBe(3000);
  const view = layer.methodChannel('player');
  const at = { id, position: 4000, duration: 22_000 };
  await view.invoke('began', at);
  // The app's values are a thousand times the player's milliseconds: 2_000_000 becomes 2000. The
  // credits have a start but no end, so `to` is null.
  await expect
    .poll(() => told('skips')?.skips)
    .toMatchObject([
      { name: '片头', from: 2000, to: 5000 },
      { name: '片尾', from: 17_000, to: null },
    ]);
  const { choices } = await view.invoke<PanelText>('menu', { ...at, name: 'subtitle' });
  // The first choice turns subtitles off; the server's own follow it.
  expect(choices.map(({ label }) => label)).toEqual(['不显示字幕', '中文.srt']);
  await view.invoke('changed', { ...at, state: 'begun' });
  await view.invoke('changed', { ...at, state: 'paused' });
  await view.invoke('position', at);
  await view.invoke('ended', { id });
  // The end of e1 opens e2 by itself. Waiting for the second `open` makes sure that the reports on
  // e1 can be looked at.
  await expect
    .poll(() => told('open') && shown.filter(([name]) => name === 'open'))
    .toHaveLength(2);
  // Takes the three reporting methods and leaves out `getEmbyPlayUrl`, which has "Play" only in
  // its middle. The position told during the pause must still say `isPaused`.
  const reports = asked.filter(([method]) => /Play$|Process/.test(method));
  expect(reports).toMatchObject([
    ['startEmbyPlay', { itemId: 's', episodeId: 'e1', position: 4000 }],
    ['embyPlayProcess', { eventName: 'Pause', isPaused: true }],
    ['embyPlayProcess', { eventName: 'TimeUpdate', isPaused: true }],
    ['stopEmbyPlay', { episodeId: 'e1', position: 4000, duration: 22_000 }],
  ]);
  expect(asked).toContainEqual(['getEmbyPlayUrl', { itemId: 's', episodeId: 'e2' }]);
});

test('a film whose server has gone is read again at an address of now, or the user may try', async () => {
  const films = new StandinServer();
  // Any name leads to the same film, so old.webm and new.webm differ only in their address.
  films.route('GET', '/:name', ({ headers }) => Reply.file(storedFilm, headers));
  const site = await films.listen();
  onTestFinished(() => films.close());
  let url = `${site}/old.webm`;
  answer({
    // A getter, so that the app's answer follows `url` when the test changes it.
    get getPlayUrl() {
      return url;
    },
  });
  await player().invoke('playScraperMedia', media);
  const { id } = await loaded();
  const view = layer.methodChannel('player');
  await view.invoke('changed', { id, state: 'begun', position: 4000, duration: 26_000 });
  // Empties `shown` first: what is told afterwards belongs to this failure alone. A break in the
  // connection is the usual case; `args` can say otherwise.
  const fail = async (args: object) => {
    shown = [];
    await view.invoke('failed', { id, isCut: true, position: 4000, ...args });
  };

  // The old address is now refused with 403, while the app already hands out the new one; only
  // asking the app again can help.
  url = `${site}/new.webm`;
  films.faults.set({ path: '/old.webm', status: 403 });
  await fail({});
  expect(told('lost')?.text).toBe('连接已断开，正在重试');
  // Compares just the beginning of the encoded JSON, as headers follow the url. The last four
  // signs are cut off because base64 packs three bytes into four signs, so the end depends on what
  // comes next.
  expect(`${told('load')?.address}`).toContain(
    Buffer.from(`{"url":"${url}"`).toString('base64url').slice(0, -4),
  );

  // Now every address breaks off, a renewed one too, so the choice is left to the user.
  films.faults.set({ path: '/*', cut: true });
  await fail({ position: 9000 });
  expect(told('refuse')).toEqual({ id, text: '连接已断开', canRetry: true });
  films.faults.clear();
  shown = [];
  await view.invoke('retry', { id });
  expect(told('load')).toBeDefined();

  // What breaks off at one place for ever is not tried for ever; nor what the browser does not know.
  for (let times = 0; times < 4; times++) await fail({ position: 12_000 });
  // Sees only the last of the four failures: no new `load`, but the user may still try.
  expect([told('load'), told('refuse')?.canRetry]).toEqual([undefined, true]);
  // Not a broken connection, so trying again is not offered, and the sentence names the format
  // instead.
  await fail({ isCut: false });
  expect(told('refuse')).toEqual({ id, text: '浏览器不能播放 WebM 里的 VP9 视频' });
});

test('the user reads over the film why the app has no address for it', async () => {
  player().setHandler((method) => {
    if (method !== 'getPlayUrl') throw new HostError('not_implemented');
    // The app's own message takes the place of the general sentence that an empty address would
    // bring.
    void app.app.say('文件不存在');
    return '';
  });
  await player().invoke('playScraperMedia', media);
  await expect.poll(() => told('refuse')?.text).toBe('文件不存在');
});

test('a film whose server was away at first begins where it was left', async () => {
  const found = { playUrl: 'http://a/b.mp4', playbackPositionMs: 3000, AuthHeader: '' };
  // Only the first question gets null; every later one finds the server back.
  const ask = vi.fn(async (): Promise<unknown> => found).mockResolvedValueOnce(null);
  const film = serverPlayback({ itemId: 'i', episodeId: '', name: 'A' }, ask);
  expect([await film.address, await film.position]).toEqual([null, 0]);
  expect(await film.renew()).toMatchObject({ url: found.playUrl });
  // Read again on purpose: the position was 0 while there was no answer, and must follow the
  // renewed one.
  expect(await film.position).toBe(3000);
});

// An empty address has a sentence of its own; failures are put behind "播放失败". An error without
// words shows its code, as `not_implemented` does. Of the ftp address only the kind is named, so
// the login in it stays out of sight.
test.each([
  [{ getPlayUrl: '' }, '没有可播放的地址'],
  [{}, '播放失败：not_implemented'],
  [{ getPlayUrl: new Error('no such connection') }, '播放失败：no such connection'],
  [{ getPlayUrl: 'ftp://b:c@nas/a.mkv' }, '播放失败：这台电脑打不开 ftp 地址'],
])('says in one sentence why nothing plays: %o', async (answers, sentence) => {
  answer(answers);
  await player().invoke('playScraperMedia', media);
  await expect.poll(() => told('refuse')?.text).toBe(sentence);
});

test('with two tabs a film plays in the one that started it', async () => {
  const place = placeOf(server);
  // The second tab differs from the first only in the page name on its socket's path.
  const tab = { ...place, openSocket: (path: string) => place.openSocket(`${path}?page=tab`) };
  const other = new SocketChannels(tab, '/layer');
  const opened: string[] = [];
  other.methodChannel('player').setHandler((method) => void opened.push(method));
  await other.greeted;
  answer({ getPlayUrl: '' });
  await player().invoke('playScraperMedia', media);
  // An empty address is enough here: once the first tab has the refusal, the film has run its
  // course, and the other tab's empty list means something.
  await expect.poll(() => told('refuse')?.text).toBe('没有可播放的地址');
  expect(opened).toEqual([]);
  other.close();
});
