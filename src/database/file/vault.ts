import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { fromBase64, toBase64 } from '../../base/base64';
import { oneAtATime } from '../../base/one-at-a-time';
import type { Secrets } from '../../host/host';

const KEY_NAME = 'database_key';
const PREFIX = 'protected:';
const IV_LENGTH = 12;

/** Encrypts passwords and tokens for the database file, with a key from the platform's key store. */
export class Vault {
  readonly #secrets: Secrets;
  #key: Promise<CryptoKey> | null = null;
  /** Every request to the backend asks for the same tokens again. */
  readonly #revealed = new Map<string, string>();

  constructor(secrets: Secrets) {
    this.#secrets = secrets;
  }

  async protect(plain: string): Promise<string> {
    const key = await this.#loadKey();
    const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH));
    const cipher = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, utf8ToBytes(plain));
    const body = toBase64(iv) + toBase64(new Uint8Array(cipher));
    return `${PREFIX}${checksum(body)}:${body}`;
  }

  /**
   * The plain text. A value that was never protected comes back as it is; one whose key is lost is
   * null, so that the user has to log in again.
   */
  async reveal(stored: string): Promise<string | null> {
    const revealed = this.#revealed.get(stored);
    if (revealed !== undefined) return revealed;
    const body = protectedBody(stored);
    if (body === null) return stored;
    // Fails when the key store does: only a key that is gone for good makes a value null.
    const key = await this.#loadKey();
    try {
      const ivLength = (IV_LENGTH / 3) * 4;
      const iv = fromBase64(body.slice(0, ivLength));
      const cipher = fromBase64(body.slice(ivLength));
      const bytes = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, cipher);
      const plain = new TextDecoder().decode(bytes);
      this.#revealed.set(stored, plain);
      return plain;
    } catch {
      return null;
    }
  }

  #loadKey(): Promise<CryptoKey> {
    // A failed look at the key store is tried again: it must not make us forget the key.
    // Two pages that open at once must not make two keys: what one of them encrypts would be lost.
    this.#key ??= oneAtATime(KEY_NAME, () => this.#readOrMakeKey()).catch((error) => {
      this.#key = null;
      throw error;
    });
    return this.#key;
  }

  async #readOrMakeKey(): Promise<CryptoKey> {
    const stored = await this.#secrets.get(KEY_NAME);
    const known = stored ? await importKey(stored) : null;
    if (known) return known;
    const made = toBase64(crypto.getRandomValues(new Uint8Array(32)));
    await this.#secrets.set(KEY_NAME, made);
    return (await importKey(made))!;
  }
}

/** Null for a damaged key, which is as good as a lost one. */
async function importKey(base64: string): Promise<CryptoKey | null> {
  try {
    const usages: KeyUsage[] = ['encrypt', 'decrypt'];
    return await crypto.subtle.importKey('raw', fromBase64(base64), 'AES-GCM', false, usages);
  } catch {
    return null;
  }
}

export function isProtected(stored: string): boolean {
  return protectedBody(stored) !== null;
}

/**
 * What follows the prefix and a right checksum. Without the checksum, an old plain password that
 * happens to begin like a protected one would be taken for a value whose key is lost.
 */
function protectedBody(stored: string): string | null {
  if (!stored.startsWith(PREFIX)) return null;
  const end = stored.indexOf(':', PREFIX.length);
  const body = stored.slice(end + 1);
  return end > 0 && stored.slice(PREFIX.length, end) === checksum(body) ? body : null;
}

function checksum(text: string): string {
  return bytesToHex(md5(utf8ToBytes(text))).slice(0, 16);
}
