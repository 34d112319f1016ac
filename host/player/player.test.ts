import { cpSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HostError } from '../../src/host/host';
import { SocketChannels } from '../../src/host/socket-channels';
import type { ConnectedHost } from '../../src/host/socket-host';
import { appFolders } from '../folders';
import type { RunningServer } from '../server';
import { connectTo, placeOf, startTestServer } from '../test-place';
import { libraryPlayback } from './library-playback';
import { servePlayer } from './player';
import { servePlayerSettings } from './player-settings';
import { Probes } from './probes';

const film = '/电影/远星：启程 (2019)/远星：启程 (2019) 720p.webm';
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
  servePlayer(server, { probes, settings, isMetered: () => false });
  app = await connectTo(server);
  shown = [];
  layer = new SocketChannels(placeOf(server), '/layer');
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
const told = (method: string) => shown.find(([name]) => name === method)?.[1];
const loaded = async () => {
  await expect.poll(() => told('load')).toBeDefined();
  return told('load')!;
};

/** The app answers these questions and knows no others. */
function answer(answers: Record<string, unknown>): [method: string, args: unknown][] {
  const asked: [string, unknown][] = [];
  player().setHandler((method, args) => {
    asked.push([method, args]);
    if (!(method in answers)) throw new HostError('not_implemented');
    if (answers[method] instanceof Error) throw answers[method];
    return answers[method];
  });
  return asked;
}

test('asks the app for everything, plays what it gets, and tells positions and streams', async () => {
  const stored = fileURLToPath(new URL(`../../standins/media${film}`, import.meta.url));
  cpSync(stored, server.storageFolder + film);
  const asked = answer({
    getPlayUrl: appFolders.storage + film,
    getHistory: 7000,
    saveHistory: null,
  });
  const tags: unknown[] = [];
  app.eventChannel('parse_media_info').listen((event) => tags.push(event));
  await player().invoke('playScraperMedia', media);
  const { id, address, position } = await loaded();
  expect(position).toBe(7000);
  expect(decodeURIComponent(String(address))).toBe(`/files${appFolders.storage}${film}`);
  await expect.poll(() => tags).toEqual([`${media.path}|1280x720 VP9 Opus`]);

  const view = layer.methodChannel('player');
  await view.invoke('position', { id, position: 9000, duration: 26_000 });
  await expect
    .poll(() => asked.at(-1))
    .toEqual(['saveHistory', { ...media, episode: 0, position: 9000, duration: 26_000 }]);
  const questions = asked.map(([method]) => method).sort();
  expect(questions).toEqual([
    'getDeviceConnection',
    'getHistory',
    'getPlayList',
    'getPlayUrl',
    'getPlayUrlInfo',
    'saveHistory',
  ]);
});

test('sends logins and headers along with the addresses of servers', async () => {
  answer({
    getPlayUrl: 'http://127.0.0.1:9/a.mkv',
    getDeviceConnection: '{"username":"me","password":"密"}',
  });
  const request = (address: unknown) =>
    JSON.parse(Buffer.from(String(address).slice('/proxy/'.length), 'base64url').toString());
  await player().invoke('playScraperMedia', media);
  expect(request((await loaded()).address)).toEqual({
    url: 'http://127.0.0.1:9/a.mkv',
    headers: { authorization: `Basic ${Buffer.from('me:密').toString('base64')}` },
  });

  shown = [];
  await player().invoke('play', {
    url: 'http://127.0.0.1:9/b.mkv?k=1',
    header: '{"Referer":"x","X-Emby-Token":"t"}',
  });
  expect(request((await loaded()).address)).toEqual({
    url: 'http://127.0.0.1:9/b.mkv?k=1',
    headers: { Referer: 'x', 'X-Emby-Token': 't' },
    secretHeaders: ['X-Emby-Token'],
  });
  expect(told('open')?.title).toBe('b.mkv');
});

test('at the end of an episode the next one of the list follows, asked for in the same way', async () => {
  const ask = vi.fn(async (method: string, map: unknown): Promise<unknown> => {
    const { thirdPartId } = map as Record<string, unknown>;
    if (method === 'getPlayUrl') return `http://drive.test/${thirdPartId}`;
    const episode = (id: string, episodeNumber: number) =>
      JSON.stringify({ thirdPartId: id, seasonNumber: 2, episodeNumber });
    return method === 'getPlayList' ? [episode('e1', 1), episode('e2', 2)] : null;
  });
  const series = { ...media, mediaType: 'tv', scraperType: '115', season: 2 };
  const played = { ...series, thirdPartId: 'e1', episode: 1 };
  const next = await libraryPlayback(played, ask, { agents: { 115: 'app' } }).next();
  expect(next?.subtitle).toBe('第2季 第2集');
  expect(await next?.address).toEqual({
    url: 'http://drive.test/e2',
    headers: { 'user-agent': 'app' },
  });
  expect(await next?.next()).toBeNull();
});

test.each([
  [{ getPlayUrl: '' }, '没有可播放的地址'],
  [{}, '播放失败：not_implemented'],
  [{ getPlayUrl: new Error('no such connection') }, '播放失败：no such connection'],
  [{ getPlayUrl: 'ftp://b:c@nas/a.mkv' }, '播放失败：这台电脑打不开 ftp 地址'],
])('says in one sentence why nothing plays: %o', async (answers, sentence) => {
  answer(answers);
  await player().invoke('playScraperMedia', media);
  await expect.poll(() => told('say')?.text).toBe(sentence);
});

test('with two tabs a film plays in the one that started it', async () => {
  const place = placeOf(server);
  const tab = { ...place, openSocket: (path: string) => place.openSocket(`${path}?page=tab`) };
  const other = new SocketChannels(tab, '/layer');
  const opened: string[] = [];
  other.methodChannel('player').setHandler((method) => void opened.push(method));
  await other.greeted;
  answer({ getPlayUrl: '' });
  await player().invoke('playScraperMedia', media);
  await expect.poll(() => told('say')?.text).toBe('没有可播放的地址');
  expect(opened).toEqual([]);
  other.close();
});
