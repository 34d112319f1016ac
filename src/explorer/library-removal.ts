import { AppUserIdManager } from '../app/app-user-id-manager';
import { ScraperMediaDeletedEvent } from '../app/events';
import { RemovedFiles } from '../database/removed-files';
import type { SourceDriver } from '../sources/source-driver';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { showLoadingDialog } from '../ui/dialogs/loading-dialog';
import type { ExplorerBackend, ExplorerServices, FolderTrackers } from './explorer-services';

export type RemovalServices = Pick<ExplorerServices, 'library' | 'backend' | 'trackers' | 'events'>;

/** Takes files, and folders with all that lies in them, out of the library; the files stay. */
export async function removeFromLibrary(
  services: RemovalServices,
  source: SourceDriver,
  connectionId: string,
  keys: string[],
): Promise<void> {
  const close = showLoadingDialog('正在移出媒体库...');
  try {
    await RemovedFiles.remember('video', keys, { withContents: true });
    for (const key of keys) {
      await services.library.deleteScraperMediaByPathPattern(source.type, key);
    }
    await reportRemoval(services.backend, source, connectionId, keys);
    close();
    dialogHost.showToast(`已从媒体库中移出 ${keys.length} 项`);
    services.events.fire(new ScraperMediaDeletedEvent());
  } catch (error) {
    console.error('移出刮削库时出错: ', error);
    close();
    dialogHost.showToast('移出失败', 'warning');
    return;
  }
  if (source.can.tidyTrackers) await tidyTrackers(services.trackers, source.type, connectionId);
}

/** The account's other devices hear of it from the backend. */
async function reportRemoval(
  backend: ExplorerBackend,
  source: SourceDriver,
  connectionId: string,
  paths: string[],
): Promise<void> {
  if (!source.can.reportRemovals) return;
  const appUserId = source.hasConnections
    ? connectionId
    : await AppUserIdManager.getAppUserIdByType(source.type);
  if (!appUserId) return;
  const kind = { operateType: 'pathDelete', deviceType: 'phone' };
  await backend.deleteScraperResults({ scraperType: source.type, appUserId, ...kind }, paths);
}

async function tidyTrackers(trackers: FolderTrackers, type: string, connectionId: string) {
  try {
    await trackers.cleanupOrphanedTrackers(type, connectionId);
  } catch (error) {
    console.error('Error cleaning up folder trackers: ', error);
  }
}
