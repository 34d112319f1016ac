/*
 * Starts a small film backend, the standins' drives and a host, in that order, since the host's
 * settings need the addresses of the others. It then posts the host's origin and cookie to the
 * thread that started it and runs until the first message comes back.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { parentPort, workerData } from 'node:worker_threads';
import { hostSettings } from '../host/settings';
import { startHost } from '../host/start-host';
import { startStandins } from '../standins/index';

/** In a thread of its own: the host, the drives, and a backend that knows every file after 20 ms. */
const ANSWER_TIME = 20;

const backend = createServer((request, response) => {
  let body = '';
  request.setEncoding('utf8');
  request.on('data', (piece) => {
    body += piece;
  });
  request.on('end', () => {
    const began = performance.now();
    const data = (JSON.parse(body) as { path: string }[]).map(film);
    const answer = JSON.stringify({ code: 0, msg: '操作成功', data });
    // Time spent on building the answer is taken off: after 5 ms of work the timer gets 15, and
    // past 20 the answer goes out without further delay.
    setTimeout(() => response.end(answer), ANSWER_TIME - (performance.now() - began));
  });
});
// Port 0 lets the system choose, so the address can be read only once the server listens.
await new Promise<void>((resolve) => backend.listen(0, '127.0.0.1', resolve));
const address = `http://127.0.0.1:${(backend.address() as AddressInfo).port}`;

const { dataFolder, storageFolder } = workerData as { dataFolder: string; storageFolder: string };
const drives = await startStandins({ dataFolder, say: () => {} });
const settings = hostSettings(drives.settings, {});
const { server } = await startHost({
  port: 0,
  dataFolder,
  storageFolder,
  settings: { ...settings, accountApiAddress: address, mediaApiAddress: address },
  page: (_request, response) => response.end(),
});
const { origin, cookie } = server.guard;
parentPort?.postMessage({ origin, cookie });
parentPort?.once('message', async () => {
  await Promise.all([server.close(), drives.close()]);
  // The backend still listens and would keep the thread alive; in a worker this ends the thread,
  // not the process.
  process.exit(0);
});

/**
 * The count runs on across requests, so each file gets a film with an id of its own.
 */
let lastId = 0;
function film(file: { path: string }) {
  const id = ++lastId;
  const mediaResult = {
    overview: '一位年轻的修表匠在旧城的钟楼里发现了一封没有寄出的信。'.repeat(4),
    original_language: 'zh',
    original_title: `Film ${id}`,
    title: `电影 ${id}`,
    name: `电影 ${id}`,
    genre_ids: [18, 9648],
    poster_path: `/poster/${id}.jpg`,
    backdrop_path: `/backdrop/${id}.jpg`,
    media_type: 'movie',
    release_date: '2020-05-01',
    popularity: 12.5,
    vote_average: 7.4,
    vote_count: 100,
    id,
    cast_ids: [1, 2, 3],
    crew_ids: [4],
  };
  return { ...file, mediaResult };
}
