import { hmac } from '@noble/hashes/hmac.js';
import { md5 } from '@noble/hashes/legacy.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { host } from '../host/current';
import { errorText } from './mask-secrets';
import { setting } from './settings';

/** Hashes as lower-case hexadecimal text. */
export const CryptoUtils = {
  md5String(text: string): string {
    return bytesToHex(md5(utf8ToBytes(text)));
  },

  /** HMAC-SHA256 under the account API's signing key; empty when that fails. */
  hmacSHA256Encrypt(text: string): string {
    try {
      const key = utf8ToBytes(setting('accountSigningKey'));
      return bytesToHex(hmac(sha256, key, utf8ToBytes(text)));
    } catch (error) {
      console.error(`HMAC-SHA256加密失败: ${errorText(error)}`);
      return '';
    }
  },

  /** Signature of a list of fields: sorted by name, joined and salted. */
  generateSign(fields: Readonly<Record<string, unknown>>): string {
    const signed = Object.keys(fields)
      .sort()
      .map((name) => `${name}=${fields[name] ?? 'null'}&`)
      .join('');
    return CryptoUtils.md5String(signed + setting('signSalt'));
  },

  /** MD5 of a file's content; empty when there is no such file or it cannot be read. */
  async md5File(path: string): Promise<string> {
    try {
      const { files } = host();
      return (await files.exists(path)) ? bytesToHex(md5(await files.read(path))) : '';
    } catch (error) {
      console.error(`Error calculating MD5 for file: ${errorText(error)}`);
      return '';
    }
  },
};
