import { errorText } from '../base/mask-secrets';
import {
  type PlayRequest,
  type SourceDriver,
  type SourceEntry,
  SourceError,
  type SourceFolder,
} from '../sources/source-driver';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { showLoadingOverlay } from '../ui/dialogs/loading-overlay';
import type { ExplorerPlayer } from './explorer-services';

/** Local files answer at once; a drive takes a second to name an address. */
const PATIENCE = 150;

/** Plays a file that was tapped in a list. */
export async function playEntry(
  player: ExplorerPlayer,
  source: SourceDriver,
  entry: SourceEntry,
  folder: SourceFolder,
  key: string,
): Promise<void> {
  const close = showLoadingOverlay({ delay: PATIENCE });
  try {
    const request = await source.open(entry, folder, key);
    close();
    if (request) await startPlayer(player, request);
  } catch (error) {
    close();
    const text = error instanceof SourceError ? error.message : `播放失败: ${errorText(error)}`;
    dialogHost.showToast(text, 'warning');
  }
}

function startPlayer(player: ExplorerPlayer, request: PlayRequest): Promise<void> {
  if ('media' in request) return player.playScraperMedia(request.media);
  const { url, headers } = request;
  return headers ? player.playWithHeader(url, headers) : player.play(url);
}
