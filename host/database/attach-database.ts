import { once } from 'node:events';
import type { WebSocket } from 'ws';
import type { HostServer } from '../service';
import { startThread } from '../start-thread';
import type { FromWorker, ToWorker } from './worker';

/**
 * Opens the app's database under the socket "/database". SQLite runs in a thread of its own, so that
 * a long query never stops a film.
 */
export function attachDatabase(server: HostServer): void {
  const worker = startThread(new URL('./worker.ts', import.meta.url), server.dataFolder);
  const pages = new Map<number, WebSocket>();
  let lastPage = 0;

  worker.on('message', ({ page, answer }: FromWorker) => {
    pages.get(page)?.send(answer, { binary: false });
  });

  server.socket('/database', (socket) => {
    const page = ++lastPage;
    pages.set(page, socket);
    socket.on('message', (data) => {
      worker.postMessage({ page, text: data.toString() } satisfies ToWorker);
    });
    socket.on('close', () => pages.delete(page));
  });

  server.onClose(async () => {
    const closed = once(worker, 'exit');
    worker.postMessage('close' satisfies ToWorker);
    await closed;
  });
}
