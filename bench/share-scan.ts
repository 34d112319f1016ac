import { SmbConnectionEntity } from '../src/database/connections/smb-connection-entity';
import { LocalSource } from '../src/sources/local/local-source';
import { smbShares } from '../src/sources/shares/share-protocols';
import { ShareSource } from '../src/sources/shares/share-source';
import type { SourceDriver } from '../src/sources/source-driver';
import { readWholeFolder } from '../src/sources/whole-folder';
import type { Figure } from './figure';
import { scanVideos, withScanHost } from './scanning';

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
export function measureScans({ folder, smb, share, login }: Shared): Promise<Figure[]> {
  return withScanHost(folder, async (host, repository) => {
    const place = { id: connectionId, name: 'n', ip: smb, sharePath: `/${share}/scan` };
    const row = SmbConnectionEntity.create({ ...place, ...login, createdAt: 1 });
    await repository.saveSmbConnection(row);
    const local = new LocalSource(host.files);
    const shared = new ShareSource(smbShares, repository);
    // Files of the phone are listed in no time: what remains is the backend's share.
    const backend = await scanVideos({ source: local, connectionId: '', repository });
    const listings = await listAll(shared);
    const { seconds, films } = await scanVideos({ source: shared, connectionId, repository });
    if (films !== FILES) throw new Error(`${films} of ${FILES} films were handled`);
    return [
      {
        name: 'SMB: scan 10,000 files in 500 folders',
        value: seconds,
        unit: 's',
        limit: 1.2 * Math.max(backend.seconds, listings),
      },
    ];
  });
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
