/*
 * Checks the hashes against fixed digests and the signature against the exact text it is made
 * from, with settings and files supplied by an in-memory host.
 */
import { beforeEach, expect, it } from 'vitest';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { CryptoUtils } from './crypto-utils';

const settings = { accountSigningKey: 'key', signSalt: 'salt' };
beforeEach(() => setHost(new MemoryHost({ settings, files: { '/storage/a': 'abc' } })));

it('hashes as others do', async () => {
  expect(CryptoUtils.md5String('')).toBe('d41d8cd98f00b204e9800998ecf8427e');
  expect(CryptoUtils.md5String('中文')).toBe('a7bac2239fcdcb3a067903d8077c4a07');
  expect(CryptoUtils.hmacSHA256Encrypt('The quick brown fox jumps over the lazy dog')).toBe(
    'f7bc83f430538424b13298e6aa6fb143ef4d59a14946175997479dbc2d1a3cd8',
  );
  expect(await CryptoUtils.md5File('/storage/a')).toBe('900150983cd24fb0d6963f7d28e17f72');
  // No such file was given to the host, so the answer is empty instead of an error.
  expect(await CryptoUtils.md5File('/storage/b')).toBe('');
});

it('signs fields in the order of their names, absent ones as null', () => {
  const sign = CryptoUtils.generateSign({ b: '', a: 1, B: null });
  // Capitals sort before small letters, and the salt follows the last `&` directly.
  expect(sign).toBe(CryptoUtils.md5String('B=null&a=1&b=&salt'));
  expect(CryptoUtils.generateSign({})).toBe(CryptoUtils.md5String('salt'));
});
