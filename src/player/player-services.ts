import type { AppEventBus } from '../app/events';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import type { DatabaseRepository } from '../database/database-repository';
import type { SeasonFiles } from '../episodes/season-files';
import { type Host, HostError, type MethodChannel } from '../host/host';
import type { EmbyRepositoryImpl } from '../media-servers/emby-repository-impl';
import type { SourceDriver } from '../sources/source-driver';

/** What the bridge to the host's player uses; none of it belongs to a page. */
export interface PlayerServices {
  readonly mediaServers: EmbyRepositoryImpl;
  readonly events: Pick<AppEventBus, 'fire'>;
  readonly host: Pick<Host, 'methodChannel' | 'eventChannel' | 'files'>;
  readonly repository: DatabaseRepository;
  readonly api: Pick<
    VelmoraApiService,
    | 'searchSubtitleV2'
    | 'matchSubtitleV2'
    | 'downloadSubtitleV2'
    | 'uploadSubtitleV2'
    | 'getMediaTimestamp'
  >;
  readonly findSource: (type: string | null) => SourceDriver | null;
  readonly seasonFiles: Pick<SeasonFiles, 'kept' | 'find' | 'isOld'>;
}

export function playerChannel({ host }: Pick<PlayerServices, 'host'>): MethodChannel {
  return host.methodChannel('velmora_player');
}

/**
 * The host took the call and answered with an error of its own. A host that does not know the
 * method, or is not there, gave no such answer.
 */
export function isHostAnswer(error: unknown): error is HostError {
  return error instanceof HostError && !['not_implemented', 'disconnected'].includes(error.code);
}
