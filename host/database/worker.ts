import { parentPort, workerData } from 'node:worker_threads';
import { DatabaseEngine } from './engine';

/** From the host's main thread: a message of one page, or the word to close the file. */
export type ToWorker = { page: number; text: string } | 'close';
/** Back to it: an answer as UTF-8, moved and not copied. */
export type FromWorker = { page: number; answer: Uint8Array<ArrayBuffer> };

const port = parentPort!;
const engine = new DatabaseEngine(workerData.data);
const encoder = new TextEncoder();

port.on('message', (message: ToWorker) => {
  if (message === 'close') {
    engine.close();
    port.close();
    return;
  }
  engine.handle(message.text, (text) => {
    const answer = encoder.encode(text);
    port.postMessage({ page: message.page, answer } satisfies FromWorker, [answer.buffer]);
  });
});
