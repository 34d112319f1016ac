import { bytesToHex, randomBytes } from '@noble/hashes/utils.js';
import { CryptoUtils } from '../../base/crypto-utils';
import { setting } from '../../base/settings';

/** The signature of a request that is sent at this time, in seconds since 1970. */
export function buildGuangyaSign(timestamp: string): string {
  const [id, secret] = [setting('guangyaClientId'), setting('guangyaSigningSecret')];
  return CryptoUtils.md5String(`client_id=${id}&timestamp=${timestamp}&secret=${secret}`);
}

/** A new name under which the drive can follow a request: version, trace, span, "is recorded". */
export function buildGuangyaTraceparent(): string {
  return `00-${randomHex(16)}-${randomHex(8)}-01`;
}

export const randomHex = (bytes: number) => bytesToHex(randomBytes(bytes));
