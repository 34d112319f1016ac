import { spawnSync } from 'node:child_process';
import { cpSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ScraperMusicEntity } from '../../src/database/music/scraper-music-entity';
import type { ConnectedHost } from '../../src/host/socket-host';
import { mediaProbe } from '../../src/player/media-probe';
import { appFolders } from '../folders';
import { sendFile } from '../send-file';
import type { RunningServer } from '../server';
import { connectTo, startTestServer } from '../test-place';
import { serveMediaProbe } from './media-probe';
import { Probes } from './probes';
import { aiffWith, flacWith, mp3With, oldMp3With } from './tagged-songs';

const film = '/电影/远星：归航 (2024)/远星：归航 (2024).mkv';
const songFile = '/音乐/秦霜/海边来信/01 晚风.mp3';

let server: RunningServer;
let app: ConnectedHost;
let outside: Server;
let address: string;

beforeAll(async () => {
  server = await startTestServer();
  const media = fileURLToPath(new URL('../../standins/media', import.meta.url));
  cpSync(media, server.storageFolder, { recursive: true });
  const probes = new Probes(server, 4000);
  server.onClose(() => probes.close());
  serveMediaProbe(server, probes);
  app = await connectTo(server);
  outside = createServer(async (request, response) => {
    const url = new URL(request.url ?? '', 'http://x');
    if (url.searchParams.has('whole')) delete request.headers.range;
    await sendFile(join(media, decodeURIComponent(url.pathname)), request, response);
  });
  await new Promise<void>((resolve) => outside.listen(0, '127.0.0.1', resolve));
  address = `http://127.0.0.1:${(outside.address() as AddressInfo).port}`;
});
afterAll(async () => {
  app.close();
  await server.close();
  outside.closeAllConnections();
  outside.close();
});

async function probe(method: string, playUrl: string) {
  const answer = await app.methodChannel('velmora_player').invoke<string>(method, { playUrl });
  return JSON.parse(answer);
}

test('tells the streams of a film, wherever it lies', async () => {
  const local = await probe('parseMedia', appFolders.storage + film);
  expect(local).toMatchObject({
    general: { format: 'Matroska' },
    videos: [{ format: 'VP9', width: '1280', height: '720', displayAspectRatio: '16:9' }],
    audios: [
      { format: 'Opus', language: '中文', title: '国语', channel: '2' },
      { format: 'Opus', language: '英语', title: '纯音乐' },
    ],
    subtitles: [{ format: 'SRT', language: '中文', title: '简体中文' }],
  });
  for (const remote of [encodeURI(film), `${encodeURI(film)}?whole`]) {
    expect(await probe('parseMedia', address + remote)).toMatchObject({ videos: local.videos });
  }
});

test('reads Chinese tags of songs, also in the report', async () => {
  const song = await probe('parseMusicInfo', appFolders.storage + songFile);
  expect(song).toMatchObject({ title: '晚风', artist: '秦霜', album: '海边来信', duration: 42031 });
  expect(song.rawInform).toMatch(/^General\nFormat +: MPEG Audio\n/);
  expect(song.rawInform).toMatch(/\nPerformer +: 秦霜\n/);
  expect(song.rawInform).toMatch(/\nSampling rate +: 44.1 kHz\n/);
  expect(await probe('parseMusicInfo', address + encodeURI(songFile))).toEqual(song);
});

/** As old Chinese programs wrote them. */
const gbk = {
  title: Buffer.from('b9e9c0b4b5c4b6c9b4ac', 'hex'),
  artist: Buffer.from('c7d8cbaa', 'hex'),
};
const latin = (text: string) => Buffer.from(text, 'latin1');
const utf16 = (text: string) => Buffer.from(`\ufeff${text}`, 'utf16le');

test.each([
  ['GBK called Latin-1', 'a.mp3', mp3With(0, { TIT2: gbk.title, TPE1: gbk.artist })],
  ['GBK in short tags', 'b.mp3', oldMp3With(gbk.title, gbk.artist)],
  ['GBK called Unicode', 'c.flac', flacWith({ TITLE: gbk.title, ARTIST: gbk.artist })],
  ['GBK in AIFF', 'd.aiff', aiffWith({ NAME: gbk.title, AUTH: gbk.artist })],
  ['UTF-8 in AIFF', 'e.aiff', aiffWith({ NAME: Buffer.from('归来的渡船'), AUTH: gbk.artist })],
  ['UTF-16', 'f.mp3', mp3With(1, { TIT2: utf16('归来的渡船'), TPE1: utf16('秦霜') })],
  ['Latin-1', 'g.mp3', mp3With(0, { TIT2: latin('Jóga'), TPE1: latin('Björk') }), 'Jóga', 'Björk'],
  ['no tags', 'h.mp3', oldMp3With(), null, null],
  ['no text', 'i.mp3', mp3With(0, { TIT2: latin('\x01f-') }), null, null],
])('reads the names of songs: %s', async (_, name, file, title = '归来的渡船', artist = '秦霜') => {
  writeFileSync(join(server.storageFolder, name), file);
  const addresses = {
    findProbedAddress: async () => `${appFolders.storage}/${name}`,
    findHeaders: async () => '',
  };
  const player = mediaProbe({ host: app } as never, addresses as never);
  const song = await player.parseMusic(ScraperMusicEntity.create({ path: name }));
  expect(song).toMatchObject({ title, artist, duration: expect.any(Number) });
  if (artist) expect(song?.rawInform).toMatch(new RegExp(`\nPerformer +: ${artist}\n`));
});

test('says what it cannot open', async () => {
  const refused = (url: string) => expect(probe('parseMedia', url)).rejects;
  await refused(`${appFolders.storage}/gone.mkv`).toMatchObject({ code: 'missing' });
  await refused('/etc/passwd').toMatchObject({ code: 'forbidden' });
  await refused(`${address}/gone.mkv`).toMatchObject({ code: 'missing' });
  await refused('ftp://me:secret@nas/a.mkv').toMatchObject({
    code: 'unreadable',
    message: expect.not.stringContaining('secret'),
  });
});

test('a damaged song holds up nobody, and a pipe is no file', async () => {
  writeFileSync(join(server.storageFolder, 'damaged.mp3'), Buffer.alloc(300_000, 0xff));
  spawnSync('mkfifo', [join(server.storageFolder, 'pipe.mp3')]);
  // On a slow machine it gives up before the others have answered.
  const damaged = expect(
    probe('parseMusicInfo', `${appFolders.storage}/damaged.mp3`),
  ).rejects.toMatchObject({ code: 'timeout' });
  const pipe = probe('parseMusicInfo', `${appFolders.storage}/pipe.mp3`);
  await expect(pipe).rejects.toMatchObject({ code: 'unreadable' });
  expect(await probe('parseMusicInfo', appFolders.storage + songFile)).toMatchObject({
    title: '晚风',
  });
  await damaged;
});
