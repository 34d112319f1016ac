import { locator } from '../app/locator';
import { Sessions } from '../app/sessions';
import { openAppDatabase } from '../database/open-app-database';
import { host } from '../host/current';
import { UserSessions } from './session';

/** Opens the database and fills the registry with the services of the first session. */
export async function initializeDependencies(): Promise<void> {
  locator.registerSingleton(Sessions, new UserSessions(await openAppDatabase(host())));
}
