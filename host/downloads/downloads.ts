/*
 * Runs downloads for the app, at most one at a time for each path, and reports them as events.
 * `start` returns at once and leaves the work to `run`, while `stop` and `remove` wait until the
 * transfer has ended. All of them share the map of transfers, where a stopped one stays until it
 * has wound down, so that a new start can queue behind it.
 */
import { rm } from 'node:fs/promises';
import { notImplemented } from '../../src/host/call-link';
import type { DownloadChange } from '../../src/host/host';
import { outsideError } from '../outside';
import type { HostServer } from '../service';
import { PartialFile } from './partial-file';
import { type TransferRequest, transfer } from './transfer';

/** How often the app hears of a running transfer, in milliseconds. */
const PACE = 500;

interface Running {
  readonly control: AbortController;
  progress: { received: number; total: number };
  done: Promise<void>;
}

/** Films that the user keeps on the phone. A transfer goes on whatever becomes of the page. */
export function serveDownloads(server: HostServer): void {
  /** By the path of the file, as the app knows it. */
  const transfers = new Map<string, Running>();
  const emit = (change: DownloadChange) => server.emit('host.downloads/changes', change);

  function start(path: string, request: TransferRequest): void {
    const before = transfers.get(path);
    // A second start of a live transfer is ignored, along with its new address or headers.
    if (before && !before.control.signal.aborted) return;
    const control = new AbortController();
    const running: Running = {
      control,
      progress: { received: 0, total: 0 },
      done: Promise.resolve(),
    };
    transfers.set(path, running);
    // Waiting for the stopped predecessor keeps two transfers from writing to the same partial
    // file. On its end, an entry is deleted only if no newer start has replaced it.
    running.done = (before?.done ?? Promise.resolve())
      .then(() => run(path, request, running))
      .finally(() => transfers.get(path) === running && transfers.delete(path));
  }

  async function run(path: string, request: TransferRequest, running: Running): Promise<void> {
    const { signal } = running.control;
    // Stopped while still waiting for its predecessor.
    if (signal.aborted) return;
    // Lets the first report through, however early it comes.
    let told = -PACE;
    // Progress is noted for each piece, events are held back: pieces at 0, 200 and 520 ms give
    // events at 0 and 520.
    const tell = (received: number, total: number) => {
      running.progress = { received, total };
      if (performance.now() - told < PACE) return;
      told = performance.now();
      emit({ path, state: 'running', received, total });
    };
    try {
      const size = await transfer(request, await server.folders.real(path), { signal, tell });
      emit({ path, state: 'done', received: size, total: size });
    } catch (error) {
      if (signal.aborted) return;
      const { code } = outsideError(error);
      emit({ path, state: 'failed', ...running.progress, error: code });
    }
  }

  // What has arrived stays on the disk for a later start.
  async function stop(path: string): Promise<void> {
    const running = transfers.get(path);
    running?.control.abort();
    await running?.done;
  }

  async function remove(path: string): Promise<void> {
    // First of all, as a running transfer could write the files again after their removal.
    await stop(path);
    const file = await server.folders.real(path);
    await new PartialFile(file).remove();
    await rm(file, { force: true });
  }

  server.onClose(() => Promise.all([...transfers.keys()].map(stop)));
  server.handle('host.downloads', async (method, args) => {
    if (method === 'running') {
      // Stopped transfers may still be in the map while they wind down.
      const running = [...transfers].filter(([, { control }]) => !control.signal.aborted);
      return running.map(([path, { progress }]) => ({ path, state: 'running', ...progress }));
    }
    // What remains beside the path is the request itself. Failures of a started transfer arrive as
    // events, since the call does not wait for it.
    const { path, ...request } = args as TransferRequest & { path: string };
    if (method === 'start') start(path, request);
    else if (method === 'stop') await stop(path);
    else if (method === 'remove') await remove(path);
    else throw notImplemented(method);
    return null;
  });
}
