import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { renameSync } from 'node:fs';
import { join } from 'node:path';
import { notImplemented } from '../src/host/call-link';
import type { HostServer } from './service';
import { readIfThere, writeWhole } from './small-file';

/**
 * Passwords and tokens, encrypted with a key that lies in a file of its own: a copy of the data
 * alone tells nobody anything. A phone has its key store for this.
 */
export function serveSecrets(server: HostServer): void {
  const file = join(server.dataFolder, 'secrets');
  const cipherKey = loadKey(join(server.dataFolder, 'secrets.key'));
  const secrets = new Map(Object.entries(read()));

  function read(): Record<string, string> {
    const data = readIfThere(file);
    if (!data) return {};
    try {
      const cipher = createDecipheriv('aes-256-gcm', cipherKey, data.subarray(0, 12));
      cipher.setAuthTag(data.subarray(12, 28));
      const text = Buffer.concat([cipher.update(data.subarray(28)), cipher.final()]).toString();
      return JSON.parse(text);
    } catch {
      // The key is another one: users log in again. Its owner may still find it, so the file stays.
      console.warn('The stored passwords cannot be read with this key; starting without them');
      renameSync(file, `${file}.unreadable`);
      return {};
    }
  }

  function write(): void {
    const start = randomBytes(12);
    const cipher = createCipheriv('aes-256-gcm', cipherKey, start);
    const text = JSON.stringify(Object.fromEntries(secrets));
    const data = Buffer.concat([cipher.update(text), cipher.final()]);
    writeWhole(file, Buffer.concat([start, cipher.getAuthTag(), data]));
  }

  server.handle('host.secrets', (method, args) => {
    const { key, value } = args as { key: string; value: string };
    if (method === 'get') return secrets.get(key);
    if (method === 'set') secrets.set(key, value);
    else if (method === 'remove') secrets.delete(key);
    else throw notImplemented(method);
    write();
    return null;
  });
}

const KEY_LENGTH = 32;

function loadKey(file: string): Buffer {
  const known = readIfThere(file);
  // A disk that was full at the first start may have left an empty file.
  if (known?.length === KEY_LENGTH) return known;
  const key = randomBytes(KEY_LENGTH);
  writeWhole(file, key);
  return key;
}
