/*
 * Finds the real address of a subtitle, loads its bytes over HTTP or from the disk, and has them
 * parsed into cues. Both ways share one size limit, and the failures raised here are `HostError`s
 * with a code and a sentence for the user.
 */
import { readFile, stat } from 'node:fs/promises';
import { HostError } from '../../src/host/host';
import { requestOutside } from '../outside';
import { type MediaAddress, type ProbedHost, readUpTo, realAddress } from './media-source';
import { type Cue, readSubtitle } from './subtitle-text';

/** Subtitles are small; whatever is larger is something else. In bytes. */
const LIMIT = 10 * 1024 * 1024;

/** Fetches a subtitle, wherever it lies. */
export async function fetchSubtitle(address: MediaAddress, host: ProbedHost): Promise<Cue[]> {
  const found = await realAddress(address, host);
  const bytes = /^https?:/i.test(found.url) ? await fetchAll(found) : await readAll(found.url);
  return readSubtitle(bytes);
}

async function readAll(path: string): Promise<Uint8Array> {
  // Whatever makes `stat` fail counts as missing, and so does a folder. The size is checked before
  // reading, so a huge file never fills the memory.
  const info = await stat(path).catch(() => null);
  if (!info?.isFile()) throw new HostError('missing', '没有找到这个字幕文件');
  if (info.size > LIMIT) throw tooLarge();
  return readFile(path);
}

async function fetchAll({ url, headers, secretHeaders }: MediaAddress): Promise<Uint8Array> {
  const { status, body } = await requestOutside({
    method: 'GET',
    url,
    headers: { 'accept-encoding': 'identity', ...headers },
    secretHeaders,
    timeout: 15_000,
  });
  if (status !== 200) {
    // The body is not wanted, but left unread it could hold the connection.
    body.destroy();
    throw new HostError('unreachable', '服务器没有给出这个字幕');
  }
  // The one byte more tells a full file from a cut one: 10,485,760 bytes pass, 10,485,761 are too
  // many.
  const bytes = await readUpTo(body, LIMIT + 1);
  if (bytes.length > LIMIT) throw tooLarge();
  return bytes;
}

function tooLarge(): HostError {
  return new HostError('unreadable', '这个文件太大，不像是字幕');
}
