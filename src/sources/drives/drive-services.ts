import type { VelmoraApiService } from '../../backend/velmora-api-service';
import type { DatabaseRepository } from '../../database/database-repository';

/** What the drives' clients are made of. */
export interface DriveServices {
  readonly repository: DatabaseRepository;
  readonly backend: VelmoraApiService;
  /** Aborted at the end of the user's session. */
  readonly signal: AbortSignal;
}
