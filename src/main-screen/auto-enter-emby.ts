import { appRouter } from '../app/navigator';
import { getAutoEnterEmby } from '../app/preferences';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import type { EmbyRepositoryImpl } from '../media-servers/emby-repository-impl';
import { EmbyShowRoute } from '../routes/routes';

interface Services {
  readonly repository: Pick<DatabaseRepository, 'getAllEmbyConnections'>;
  readonly servers: Pick<EmbyRepositoryImpl, 'testConnection'>;
  /** Whoever has gone elsewhere meanwhile is not called back. */
  readonly isPageOnTop: () => boolean;
}

/** Only the start of the app counts, not each new main page. */
let isDone = false;

/** Opens the first Emby server that answers, if the user wants that. */
export async function maybeAutoEnterEmby(services: Services): Promise<void> {
  if (isDone) return;
  isDone = true;
  try {
    if (!(await getAutoEnterEmby())) return;
    for (const connection of await services.repository.getAllEmbyConnections()) {
      const { id, userId, accessToken } = connection;
      if (!id || !userId || !accessToken) continue;
      if (!(await services.servers.testConnection(connection))) continue;
      if (services.isPageOnTop()) void appRouter.push(EmbyShowRoute({ connectionId: id }));
      return;
    }
  } catch (error) {
    console.warn(`自动进入Emby失败: ${errorText(error)}`);
  }
}
