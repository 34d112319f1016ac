/*
 * Narrows the host, database and player that downloads work with to a few members each, so that a
 * plain object with one method can be the player.
 */
import type { DatabaseRepository } from '../database/database-repository';
import type { Host } from '../host/host';
import type { VelmoraPlayer } from '../player/velmora-player';

export interface DownloadServices {
  readonly host: Pick<Host, 'downloads' | 'files' | 'network'>;
  readonly repository: Pick<
    DatabaseRepository,
    | 'getToken'
    | 'getAllDownloadTasks'
    | 'saveDownloadTask'
    | 'updateDownloadTask'
    | 'deleteDownloadTaskById'
  >;
  readonly player: Pick<VelmoraPlayer, 'resolveDownloadSource'>;
}
