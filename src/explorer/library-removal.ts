import { errorText } from '../base/mask-secrets';
import type { SourceDriver } from '../sources/source-driver';
import { behindBox } from '../ui/dialogs/behind-box';
import { dialogHost } from '../ui/dialogs/dialog-host';
import type { ExplorerServices, FolderTrackers } from './explorer-services';

export type RemovalServices = Pick<ExplorerServices, 'library' | 'trackers'>;

/** Takes files, and folders with all that lies in them, out of the library; the files stay. */
export async function removeFromLibrary(
  services: RemovalServices,
  source: SourceDriver,
  connectionId: string,
  keys: string[],
): Promise<void> {
  const isReported = source.can.reportRemovals === true;
  const place = { scraperType: source.type, connectionId, isReported };
  const { library } = services;
  const remove = () => library.removeFromLibrary(place, keys);
  if (!(await removeAndTell(keys, library.hasScraperMediaByPathPattern, remove))) return;
  if (source.can.tidyTrackers) await tidyTrackers(services.trackers, source.type, connectionId);
}

/** The same for the songs among them, on this phone alone. Films in the same folders stay. */
export async function removeFromMusicLibrary(
  { library }: RemovalServices,
  keys: string[],
): Promise<void> {
  await removeAndTell(keys, library.hasMusicIn, () => library.removeSongsIn(keys));
}

/** Answers whether it was done. */
async function removeAndTell(
  keys: readonly string[],
  isInLibrary: (key: string) => Promise<boolean>,
  remove: () => Promise<void>,
): Promise<boolean> {
  try {
    const inLibrary = await behindBox('正在移出媒体库...', async () => {
      const known = await Promise.all(keys.map(isInLibrary));
      await remove();
      return known.filter(Boolean);
    });
    // A folder of songs, say, had nothing in the library of films.
    const kind = inLibrary.length > 0 ? 'success' : 'warning';
    dialogHost.showToast(`已从媒体库中移出 ${inLibrary.length} 项`, kind);
    return true;
  } catch (error) {
    console.error(`移出刮削库时出错: ${errorText(error)}`);
    dialogHost.showToast('移出失败', 'warning');
    return false;
  }
}

async function tidyTrackers(trackers: FolderTrackers, type: string, connectionId: string) {
  try {
    await trackers.cleanupOrphanedTrackers(type, connectionId);
  } catch (error) {
    console.error(`Error cleaning up folder trackers: ${errorText(error)}`);
  }
}
