/*
 * Checks what resolveDownloadSource makes of a source's answers: an address with headers and size,
 * null, or a refusal. A made-up source stands behind the lookup, and each case overrides just the
 * methods it needs.
 */
import { expect, test } from 'vitest';
import type { SourceDriver } from '../sources/source-driver';
import { MadeUpSource } from '../sources/testing/made-up-source';
import { downloadSources } from './download-source';

const url = 'http://drive/film.mkv';

const resolve = (scraperType: string, driver: Partial<SourceDriver>) => {
  // The case's methods are laid over those of the made-up source, so the rest keeps its plain
  // behaviour.
  const source = Object.assign(new MadeUpSource({ folders: {} }), driver);
  const file = { path: 'x://a', thirdPartId: 'a', connectionId: null, scraperType };
  return downloadSources({ findSource: () => source }).resolveDownloadSource(file);
};

test.each<[string, string, Partial<SourceDriver>, unknown]>([
  [
    'with what its server wants to see',
    '115',
    { playAddress: async () => url, headers: async () => ({ 'User-Agent': 'x' }) },
    { url, headers: { 'User-Agent': 'x' } },
  ],
  [
    'from its own address where playing has another',
    '123',
    { playAddress: async () => 'http://small', downloadAddress: async () => ({ url, size: 5 }) },
    { url, headers: {}, size: 5 },
  ],
  ['not without an address', 'webdav', { playAddress: async () => '' }, null],
])('a file is fetched %s', async (_, type, driver, expected) => {
  expect(await resolve(type, driver)).toEqual(expected);
});

// The first two are refused for their kind, before an address is asked for. The third falls to its
// address: .M3U8 counts in capitals and with a query behind it.
test.each([
  ['samba', url, '暂不支持下载该类型的视频'],
  ['local', url, '本地视频无需下载'],
  ['115', 'http://drive/film.M3U8?a=1', '该视频仅提供在线转码地址，暂不支持下载'],
])('a file of %s at %s is refused', async (type, address, text) => {
  await expect(resolve(type, { playAddress: async () => address })).rejects.toThrow(text);
});
