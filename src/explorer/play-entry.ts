/*
 * Opens a file through its source while a dialog waits, then hands the result to the player. A
 * failure at either step ends as a warning toast, so the returned promise does not reject for it.
 */
import { asPlayFailure } from '../sources/drives/play-failure';
import type {
  PlayRequest,
  SourceDriver,
  SourceEntry,
  SourceFolder,
} from '../sources/source-driver';
import { askBehindBox } from '../ui/dialogs/behind-box';
import { dialogHost } from '../ui/dialogs/dialog-host';
import type { ExplorerPlayer } from './explorer-services';

/** Plays a file that was tapped in a list. */
export async function playEntry(
  player: ExplorerPlayer,
  source: SourceDriver,
  entry: SourceEntry,
  folder: SourceFolder,
  key: string,
): Promise<void> {
  try {
    const request = await askBehindBox(null, (signal) =>
      source.open(entry, { folder, key, signal }),
    );
    // An empty result plays nothing and shows no toast. The await keeps a rejection from the
    // player inside this try.
    if (request) await startPlayer(player, request);
  } catch (error) {
    dialogHost.showToast(asPlayFailure(error).message, 'warning');
  }
}

function startPlayer(player: ExplorerPlayer, request: PlayRequest): Promise<void> {
  if ('media' in request) return player.playScraperMedia(request.media);
  const { url, headers } = request;
  return headers ? player.playWithHeader(url, headers) : player.play(url);
}
