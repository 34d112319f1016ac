import { cpSync } from 'node:fs';
import { SmbConnectionEntity } from '../src/database/connections/smb-connection-entity';
import type { SourceDriver } from '../src/sources/source-driver';
import { readWholeFolder } from '../src/sources/whole-folder';
import type { Figure } from './figure';
import { openScanPage } from './scan-page';

interface Shared {
  /** The folder to scan, which lies in the share under its own name. */
  readonly folder: string;
  readonly smb: string;
  readonly share: string;
  readonly login: { readonly username: string; readonly password: string };
}

const FILES = 10_000;
const connectionId = 'c1';

/** A scan has nothing to wait for but the server's listings and the backend, whichever is slower. */
export async function measureScans({ folder, smb, share, login }: Shared): Promise<Figure[]> {
  const page = await openScanPage((storage) => cpSync(folder, storage, { recursive: true }));
  const { repository, sources } = page;
  try {
    const place = { id: connectionId, name: 'n', ip: smb, sharePath: `/${share}/scan` };
    const row = SmbConnectionEntity.create({ ...place, ...login, createdAt: 1 });
    await repository.saveSmbConnection(row);
    // Files of the phone are listed in no time: what remains is the backend's share.
    const backend = await page.scan(sources.of('local'), FILES);
    const listings = await listAll(sources.of('samba'));
    const { seconds } = await page.scan(sources.of('samba'), FILES, connectionId);
    return [
      {
        name: 'SMB: scan 10,000 files in 500 folders',
        value: seconds,
        unit: 's',
        limit: 1.2 * Math.max(backend.seconds, listings),
      },
    ];
  } finally {
    await page.close();
  }
}

/** In seconds. */
async function listAll(source: SourceDriver): Promise<number> {
  const top = { connectionId, thirdPartId: null };
  const { entries } = await source.list(top, { purpose: 'browse', sort: null, mark: null });
  const began = performance.now();
  for (const { thirdPartId } of entries) {
    await readWholeFolder(source, { connectionId, thirdPartId });
  }
  return (performance.now() - began) / 1000;
}
