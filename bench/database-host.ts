import { parentPort, workerData } from 'node:worker_threads';
import { attachDatabase } from '../host/database/attach-database';
import { startServer } from '../host/server';

/** The host in a thread of its own, so that its work does not count as the page's. */
const server = await startServer({
  port: 0,
  dataFolder: workerData,
  storageFolder: `${workerData}/storage`,
  settings: {},
  page: (_request, response) => response.end(),
});
attachDatabase(server);
const { origin, cookie } = server.guard;
parentPort?.postMessage({ origin, cookie });
parentPort?.once('message', () => server.close());
