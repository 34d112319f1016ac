import { appendFile, rename, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { notImplemented } from '../src/host/call-link';
import { appFolders } from './folders';
import type { HostServer } from './service';

const fileName = 'app.log';
const usualLimit = 20 * 1024 * 1024;

/** The log file that a user can send in: a line for each text, with time, level and tag. */
export async function serveLogFile(server: HostServer, largest = usualLimit): Promise<void> {
  const file = join(server.dataFolder, 'logs', fileName);
  let size = await stat(file).then(
    (info) => info.size,
    () => 0,
  );
  let waiting: string[] = [];
  let writing: Promise<void> | null = null;

  function add(level: string, tag: string, text: string): void {
    waiting.push(`${new Date().toISOString()} ${level}/${tag}: ${text}\n`);
    writing ??= writeWaiting();
  }

  /** Lines that come while others are written go out together. */
  async function writeWaiting(): Promise<void> {
    while (waiting.length) {
      const lines = Buffer.from(waiting.join(''));
      waiting = [];
      await write(lines).catch((error) => console.error('The log file:', error.message));
    }
    writing = null;
  }

  /** Of a full file one predecessor stays. */
  async function write(lines: Buffer): Promise<void> {
    if (size > largest) {
      await rename(file, `${file}.old`);
      size = 0;
    }
    await appendFile(file, lines);
    size += lines.length;
  }

  server.onClose(() => writing);
  server.handle('velmora_player', (method, args) => {
    const { tag, log, avsyncLog } = (args ?? {}) as { tag: string; log: string; avsyncLog: number };
    if (method === 'logd') add('D', tag, log);
    else if (method === 'loge') add('E', tag, log);
    else if (method === 'setAvsyncLog') add('D', 'Player', `avsync log: ${avsyncLog}`);
    else if (method === 'getLogPath') return `${appFolders.logs}/${fileName}`;
    else throw notImplemented(method);
    return null;
  });
}
