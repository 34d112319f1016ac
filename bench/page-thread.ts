import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import WebSocket from 'ws';
import type { HostPlace } from '../src/host/live-socket';

/**
 * Runs a host in a thread of its own, so that this one does only what the page's would. The file
 * starts the host with `workerData`, posts its origin and cookie, and ends at the first message.
 */
export async function startHostThread(file: string, workerData: unknown) {
  const thread = new Worker(
    `import('tsx/esm/api').then(({ tsImport }) => tsImport('${file}', ${JSON.stringify(import.meta.url)}))`,
    { eval: true, workerData },
  );
  const [{ origin, cookie }] = await once(thread, 'message');
  const place: HostPlace = {
    origin,
    fetch: (input, init) => fetch(input, { ...init, headers: { ...init?.headers, cookie } }),
    // Like a browser: every message in a task of its own.
    openSocket: (path) =>
      new WebSocket(origin.replace('http', 'ws') + path, {
        headers: { cookie, origin },
        allowSynchronousEvents: false,
      }) as unknown as globalThis.WebSocket,
  };
  return {
    place,
    async close() {
      thread.postMessage('close');
      await once(thread, 'exit');
    },
  };
}

/** Measures the longest time in which this thread did nothing else; the answer ends it. */
export function watchTasks(): () => number {
  let longest = 0;
  let last = performance.now();
  let isRunning = true;
  const tick = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    if (isRunning) setImmediate(tick);
  };
  setImmediate(tick);
  return () => {
    isRunning = false;
    return longest;
  };
}
