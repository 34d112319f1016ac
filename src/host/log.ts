import { maskSecrets } from '../base/mask-secrets';
import { host } from './current';

/** The word that stands before each line of the app in the host's log file. */
const TAG = 'AppUI';

/**
 * Writes a line to the host's log file, the one that a user can send in, without its secrets.
 * Nobody waits for it.
 */
export function logcatd(text: string): void {
  write('logd', text);
}

/** The same for errors. */
export function logcate(text: string): void {
  write('loge', text);
}

/** Removes all that was ever written: it tells what the user has watched, and where. */
export async function clearLog(): Promise<void> {
  waiting.splice(0);
  await host().methodChannel('velmora_player').invoke('clearLog');
}

interface Line {
  readonly method: 'logd' | 'loge';
  readonly log: string;
}
const waiting: Line[] = [];
/** Milliseconds at a time: a scan writes hundreds of lines. */
const TURN = 8;

/** A tap often writes many lines: they are masked and sent when it has been answered. */
function write(method: Line['method'], log: string): void {
  waiting.push({ method, log });
  if (typeof requestIdleCallback !== 'function') sendAll();
  else if (waiting.length === 1) sendSoon();
}

function sendSoon(): void {
  requestIdleCallback(sendSome, { timeout: 1000 });
}

function sendSome(): void {
  const end = performance.now() + TURN;
  let sent = 0;
  while (sent < waiting.length && performance.now() < end) send(waiting[sent++]!);
  waiting.splice(0, sent);
  if (waiting.length > 0) sendSoon();
}

function sendAll(): void {
  waiting.splice(0).forEach(send);
}

// The last words of a page that goes away.
globalThis.addEventListener?.('pagehide', sendAll);

function send({ method, log }: Line): void {
  host()
    .methodChannel('velmora_player')
    .invoke(method, { tag: TAG, log: maskSecrets(log) })
    .catch((error) => console.warn('The log line did not reach the host', error));
}
