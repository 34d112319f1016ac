import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { unzipSync } from 'fflate';
import type { Call, StandinServer } from '../frame/server';
import { type Keys, md5, signatureOf } from './checks';
import { refused, success } from './envelope';

/** What is known of the last archives, for those who look from outside. */
interface Archive {
  /** Where the archive lies now. */
  file: string;
  fields: Record<string, string>;
  entries: { name: string; size: number }[];
}

/** Takes the log archives that users send, if they are signed and whole, and keeps them. */
export class LogServer {
  #archives: Archive[] = [];

  constructor(
    server: StandinServer,
    private keys: Keys,
    private folder: string,
  ) {
    server.route('POST', '/monitor/api/uploadLogManually', (call) => this.#take(call));
    server.route('GET', '/standin/logs', () => this.#archives);
  }

  async #take({ body, headers, query }: Call): Promise<object> {
    const form = await new Response(new Uint8Array(body), {
      headers: { 'content-type': headers['content-type'] ?? '' },
    })
      .formData()
      .catch(() => {
        throw refused(400, 'the body is no form');
      });
    const archive = form.get('logFile');
    if (!(archive instanceof File)) throw refused(400, 'logFile is missing');
    const fields = Object.fromEntries(
      [...form].filter((field): field is [string, string] => typeof field[1] === 'string'),
    );

    // The user's name is added after the signature was made.
    const { phoneNumber: _, ...signed } = fields;
    if (fields.appKey !== this.keys.logAppKey) throw refused(403, 'appKey is wrong');
    if (query.get('sign') !== signatureOf(signed, this.keys.signSalt)) {
      throw refused(403, 'the signature is wrong');
    }
    const bytes = new Uint8Array(await archive.arrayBuffer());
    if (fields.md5 !== md5(bytes)) throw refused(400, 'md5 is not that of the archive');

    const entries = this.#entries(bytes);
    const file = join(this.folder, `${Date.now()}-${this.#archives.length + 1}.zip`);
    mkdirSync(this.folder, { recursive: true });
    writeFileSync(file, bytes);
    this.#archives.push({ file, fields, entries });
    return success();
  }

  #entries(bytes: Uint8Array): Archive['entries'] {
    try {
      return Object.entries(unzipSync(bytes)).map(([name, { length }]) => ({ name, size: length }));
    } catch {
      throw refused(400, 'logFile is no ZIP archive');
    }
  }
}
