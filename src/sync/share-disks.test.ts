/*
 * Stores films of a share in a phone's library, serves a share from which some may be missing,
 * refreshes, and compares what the library still holds. Films whose disk is away must stay, and
 * films that were deleted must go. Each test gets fresh phones and one saved connection, and the
 * share has to be served before the refresh, which is what asks it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SmbConnectionEntity } from '../database/connections/smb-connection-entity';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { serveShares } from '../sources/testing/share-host';
import { type Phone, type Phones, startPhones } from './testing/phones';

let phones: Phones;
let phone: Phone;
beforeEach(async () => {
  for (const method of ['log', 'error', 'warn', 'debug', 'info'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {});
  }
  phones = await startPhones();
  phone = await phones.openPhone();
  const share = { id: 's', name: 'NAS', ip: 'nas', sharePath: '/nas', createdAt: 1 };
  await phone.repository.saveSmbConnection(SmbConnectionEntity.create(share));
});
afterEach(() => phones.close());

/** These lie in the library. The user has chosen "/nas/a" and "/nas/b/usb/disk". */
const films = ['/nas/a/x/1.mkv', '/nas/a/y/2.mkv', '/nas/b/usb/disk/3.mkv', '/nas/4.mkv'];
const [a1, a2, b3, top4] = films as [string, string, string, string];

async function store(files: readonly string[]): Promise<void> {
  const source = { scraperType: 'samba', connectionId: 's', mediaType: 'unknown' };
  const rows = files.map((thirdPartId) =>
    ScraperMediaEntity.create({ path: `samba://s${thirdPartId}`, thirdPartId, ...source }),
  );
  await phone.repository.saveScraperMediaEntityList(rows);
}

test('of an export that is away nobody asks for each film', async () => {
  const away = Array.from({ length: 50 }, (_, index) => `/nas/a/${index}/film.mkv`);
  await store([...away, b3]);
  const server = serveShares(phone.host, [b3]);
  server.awayExport = '/nas/a';
  await phone.refresh();
  expect(await phone.films()).toHaveLength(51);
  const asked = server.asked.map(({ args }) => args?.zelFilePath ?? '');
  // The first film that cannot be told leads to the folders around it, outermost first. "/nas/a"
  // cannot be told either, so the other 49 are skipped.
  expect(asked.filter((address) => address.endsWith('film.mkv'))).toHaveLength(1);
});

test.each<[layout: string, there: string[], kept: string[]]>([
  ['all of it', films, films],
  ['an empty share', ['/nas/'], films],
  ['an empty share, but for what systems leave', ['/nas/.DS_Store'], films],
  ['an empty folder directly in the share', ['/nas/a/', b3, top4], films],
  ['the same while a film beside it was deleted', ['/nas/a/', b3], [a1, a2, b3]],
  ['an empty folder that was chosen', [a1, a2, '/nas/b/usb/disk/', top4], films],
  ['a chosen folder missing with nothing beside it', [a1, a2, '/nas/b/usb/', top4], films],
  ['a chosen folder missing beside others', [a1, a2, '/nas/b/usb/z/5.mkv', top4], [a1, a2, top4]],
  ['an empty folder deeper down', ['/nas/a/x/', a2, b3, top4], [a2, b3, top4]],
  ['a folder missing deeper down', [a2, b3, top4], [a2, b3, top4]],
  ['a folder of the share missing beside others', [b3, top4], [b3, top4]],
])('%s', async (_, there, kept) => {
  // The second lies too deep to count as a mount by its place; only the choice makes it one, and
  // "/nas/b/usb" around it as well.
  for (const folderId of ['/nas/a', '/nas/b/usb/disk']) {
    const folder = { scraperType: 'samba', connectionId: 's', folderPath: '', folderName: 'f' };
    await phone.trackers.trackFolder({ ...folder, folderId });
  }
  await store(films);
  serveShares(phone.host, there);
  await phone.refresh();
  // 5.mkv is there only as a neighbour and was never stored, so it must not count if the refresh
  // finds it.
  const left = (await phone.films()).filter((key) => !key.endsWith('5.mkv'));
  expect(left).toEqual(kept.map((path) => `samba://s${path}`).sort());
});
