import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { AppEventBus, ScraperCompletedEvent } from '../src/app/events';
import { createBackend } from '../src/backend/backend';
import { Scope } from '../src/base/scope';
import { SmbConnectionEntity } from '../src/database/connections/smb-connection-entity';
import type { DatabaseRepository } from '../src/database/database-repository';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import { setHost } from '../src/host/current';
import { connectHost } from '../src/host/socket-host';
import { ScraperMediaHelper } from '../src/scanner/scraper-media-helper';
import { ScraperService } from '../src/scanner/scraper-service';
import { LocalSource } from '../src/sources/local/local-source';
import { smbShares } from '../src/sources/shares/share-protocols';
import { ShareSource } from '../src/sources/shares/share-source';
import type { SourceDriver } from '../src/sources/source-driver';
import { readWholeFolder } from '../src/sources/whole-folder';
import type { Figure } from './figure';
import { startHostThread } from './page-thread';

interface Shared {
  /** The folder to scan, which lies in the share under its own name. */
  readonly folder: string;
  readonly smb: string;
  readonly share: string;
  readonly login: { readonly username: string; readonly password: string };
}

const connectionId = 'c1';

/** A scan has nothing to wait for but the server's listings and the backend, whichever is slower. */
export async function measureScans({ folder, smb, share, login }: Shared): Promise<Figure[]> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'bench-share-scan-'));
  const thread = await startHostThread('./scan-host.ts', { dataFolder, storageFolder: folder });
  const host = await connectHost(thread.place, () => ({
    onBack: () => () => {},
    onVisibility: () => () => {},
  }));
  setHost(host);
  const { debug, log, warn } = console;
  console.debug = console.log = console.warn = () => {};
  try {
    const { repository } = repositoryOver(await openAppDatabase(host));
    await repository.saveToken('access', 'refresh', 7200);
    const place = { id: connectionId, name: 'n', ip: smb, sharePath: `/${share}/scan` };
    await repository.saveSmbConnection(
      SmbConnectionEntity.create({ ...place, ...login, createdAt: 1 }),
    );
    const shared = new ShareSource(smbShares, repository);
    // Files of the phone are listed in no time: what remains is the backend's share.
    const backend = await scan(new LocalSource(host.files), repository);
    const listings = await listAll(shared);
    return [
      {
        name: 'SMB: scan 10,000 files in 500 folders',
        value: await scan(shared, repository),
        unit: 's',
        limit: 1.2 * Math.max(backend, listings),
      },
    ];
  } finally {
    host.close();
    await thread.close();
    Object.assign(console, { debug, log, warn });
    rmSync(dataFolder, { recursive: true });
  }
}

async function listTop(source: SourceDriver) {
  const folder = { connectionId: source.hasConnections ? connectionId : '', thirdPartId: null };
  return source.list(folder, { purpose: 'browse', sort: null, mark: null });
}

/** In seconds. */
async function listAll(source: SourceDriver): Promise<number> {
  const began = performance.now();
  for (const { thirdPartId } of (await listTop(source)).entries) {
    await readWholeFolder(source, { connectionId, thirdPartId });
  }
  return (performance.now() - began) / 1000;
}

async function scan(source: SourceDriver, repository: DatabaseRepository): Promise<number> {
  const { entries } = await listTop(source);
  const events = new AppEventBus();
  const media = new ScraperMediaHelper(createBackend(repository).mediaApi, repository, events);
  const scanner = new ScraperService({ events, media, repository }, new Scope());
  let handled = 0;
  events.on(ScraperCompletedEvent, ({ fields }) => {
    handled = fields.successCount;
  });
  const place = { basePath: '', connectionId: source.hasConnections ? connectionId : '' };
  const began = performance.now();
  await scanner.startScraping({
    source,
    entries,
    ...place,
    contentType: 'video',
    collectionId: null,
  });
  if (handled !== 10_000) throw new Error(`${handled} films were handled`);
  return (performance.now() - began) / 1000;
}
