/*
 * Gathers the two things the server pages need from the registry, typed so that they see one
 * method of the database repository but the whole Emby repository.
 */
import { locator } from '../app/locator';
import { DatabaseRepository } from '../database/database-repository';
import { EmbyRepositoryImpl } from '../media-servers/emby-repository-impl';

export interface ServerPageServices {
  readonly repository: Pick<DatabaseRepository, 'getMediaServerConnection'>;
  readonly servers: EmbyRepositoryImpl;
}

/** What the pages of a server take from the registry. */
export function serverPageServices(): ServerPageServices {
  return {
    repository: locator.get(DatabaseRepository),
    servers: locator.get(EmbyRepositoryImpl),
  };
}
