import { appendFile, rename, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { inTurn as workInTurn } from '../src/base/in-turn';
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
  const inTurn = workInTurn();
  /** Lines that come while others are written go out together. */
  let waiting: string[] | null = null;

  function add(level: string, tag: string, text: string): void {
    waiting ??= startLines();
    waiting.push(`${new Date().toISOString()} ${level}/${tag}: ${text}\n`);
  }

  function startLines(): string[] {
    const lines: string[] = [];
    void inTurn(async () => {
      if (waiting === lines) waiting = null;
      await write(Buffer.from(lines.join('')));
    }).catch((error) => console.error('The log file:', error.message));
    return lines;
  }

  /** Of a full file one predecessor stays. */
  async function write(lines: Buffer): Promise<void> {
    if (lines.length === 0) return;
    if (size > largest) {
      await rename(file, `${file}.old`);
      size = 0;
    }
    await appendFile(file, lines);
    size += lines.length;
  }

  function clear(): Promise<void> {
    waiting?.splice(0);
    // What comes from now on is written afterwards.
    waiting = null;
    return inTurn(async () => {
      for (const each of [file, `${file}.old`]) await rm(each, { force: true });
      size = 0;
    });
  }

  server.onClose(() => inTurn(async () => {}));
  server.handle('velmora_player', (method, args) => {
    const { tag, log, avsyncLog } = (args ?? {}) as { tag: string; log: string; avsyncLog: number };
    if (method === 'logd') add('D', tag, log);
    else if (method === 'loge') add('E', tag, log);
    else if (method === 'setAvsyncLog') add('D', 'Player', `avsync log: ${avsyncLog}`);
    else if (method === 'clearLog') return clear();
    else if (method === 'getLogPath') return `${appFolders.logs}/${fileName}`;
    else throw notImplemented(method);
    return null;
  });
}
