import { Worker } from 'node:worker_threads';

/** Runs a TypeScript module in a thread of its own; it finds `data` in `workerData.data`. */
export function startThread(module: URL, data: unknown = null): Worker {
  const start = new URL('./thread-entry.mjs', import.meta.url);
  return new Worker(start, { workerData: { module: module.href, data } });
}
