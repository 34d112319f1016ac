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

function write(method: 'logd' | 'loge', log: string): void {
  host()
    .methodChannel('velmora_player')
    .invoke(method, { tag: TAG, log: maskSecrets(log) })
    .catch((error) => console.warn('The log line did not reach the host', error));
}
