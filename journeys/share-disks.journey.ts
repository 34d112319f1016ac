/*
 * Checks when a refresh may take films out of the library, using real SMB and NFS servers that
 * share one temporary folder. The library is filled by hand with the same files under both
 * connections, so no scan comes first. The folder and the exported paths are then changed between
 * refreshes, and the lists of films compared. An emptied disk or a missing export must keep its
 * films; a file deleted from a folder that still has others must go.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { HostServer } from '../host/service';
import { Shares, serveShares } from '../host/shares/shares';
import { NfsConnectionEntity } from '../src/database/connections/nfs-connection-entity';
import { SmbConnectionEntity } from '../src/database/connections/smb-connection-entity';
import { ScraperMediaEntity } from '../src/database/library/scraper-media-entity';
import { startPhones } from '../src/sync/testing/phones';
import { startNfsServer, startSmbServer } from '../standins/shares/share-servers';

const share = 'volume1';
const login = { username: 'films', password: 'films' };
const films = ['disk/a.mkv', 'disk/old/b.mkv', 'other/c.mkv', 'other/d.mkv'];

/** A phone with these films in its library, on real servers that share this folder. */
async function startPhone(folder: string) {
  for (const method of ['log', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
  const phones = await startPhones();
  onTestFinished(phones.close);
  const phone = await phones.openPhone();
  const shares = new Shares();
  onTestFinished(() => shares.close());
  // The share code wants to know its caller; this one has a signal that nobody aborts, so no
  // request is given up.
  const caller = { page: '', gone: new AbortController().signal };
  // Puts the share service on the phone's own host. The question about Wi-Fi is answered here with
  // yes, so the result does not depend on the machine's network.
  const handle: HostServer['handle'] = (channel, answer) =>
    phone.host.handle(channel, (method, args) =>
      method === 'isWifiConnected' ? true : answer(method, args, caller),
    );
  serveShares({ handle, onClose() {} }, shares);

  const smb = await startSmbServer({ folder, share, ...login });
  onTestFinished(smb.close);
  let nfs = await startNfsServer({ folder, share, exports: ['disk', 'other'] });
  // The hook reads the variable when it runs and so closes the server of that moment, which
  // exportOnly may have replaced.
  onTestFinished(() => nfs.close());
  const place = { name: 'NAS', sharePath: `/${share}`, createdAt: 1 };
  const { repository } = phone;
  const smbRow = { ...place, ...login, id: 'smb', ip: smb.address };
  await repository.saveSmbConnection(SmbConnectionEntity.create(smbRow));
  const nfsRow = { ...place, id: 'nfs', ip: nfs.address };
  await repository.saveNfsConnection(NfsConnectionEntity.create(nfsRow));
  const rows = ['samba://smb', 'nfs://nfs'].flatMap((prefix) =>
    films.map((film) => {
      const thirdPartId = `/${share}/${film}`;
      const [scraperType, connectionId] = prefix.split('://');
      const source = { scraperType, connectionId, mediaType: 'unknown' };
      return ScraperMediaEntity.create({ path: prefix + thirdPartId, thirdPartId, ...source });
    }),
  );
  await repository.saveScraperMediaEntityList(rows);

  return {
    async exportOnly(...exports: string[]) {
      // The old server has to release its port first, because the new one takes the same: the
      // stored connection still points there.
      await nfs.close();
      const port = Number(nfsRow.ip.split(':')[1]);
      nfs = await startNfsServer({ folder, share, exports, port });
    },
    async filmsAfterRefresh(): Promise<string[]> {
      await phone.refresh();
      return (await phone.films()).map((key) => key.replace(`/${share}`, ''));
    },
  };
}

test('films stay while their disk or export is away, and go when somebody has deleted them', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'disks-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const fill = (...names: string[]) => {
    for (const name of names) {
      mkdirSync(dirname(join(folder, name)), { recursive: true });
      writeFileSync(join(folder, name), '');
    }
  };
  // The order counts, since the lists are compared item by item: the NFS films come before the SMB
  // ones, each group in the order of the names given.
  const inBoth = (...names: string[]) =>
    ['nfs://nfs', 'samba://smb'].flatMap((prefix) => names.map((name) => `${prefix}/${name}`));
  fill(...films);
  const { filmsAfterRefresh, exportOnly } = await startPhone(folder);
  expect(await filmsAfterRefresh()).toEqual(inBoth(...films));

  rmSync(join(folder, 'disk'), { recursive: true });
  // The disk's folder comes back empty, as a mount point looks without its disk. Over NFS its
  // export is missing as well.
  mkdirSync(join(folder, 'disk'));
  rmSync(join(folder, 'other/d.mkv'));
  await exportOnly('other');
  // The first three names stay, among them both films of the absent disk. Only d.mkv goes, as its
  // folder still holds c.mkv.
  expect(await filmsAfterRefresh()).toEqual(inBoth(...films.slice(0, 3)));

  // The disk returns with one of its two films. Now that it shows content again, the missing b.mkv
  // counts as deleted.
  fill('disk/a.mkv');
  await exportOnly('disk', 'other');
  expect(await filmsAfterRefresh()).toEqual(inBoth('disk/a.mkv', 'other/c.mkv'));
});
