/*
 * Holds what the home page of one server shows and fills it in stages. A load starts reading the
 * cache, finds the connection, shows cached content if the page is still empty, and then asks the
 * server for the libraries, the resume list and the newest items, in that order. Each stage is
 * shown as it arrives, and the finished set is written back to the cache. All of it runs inside
 * one Latest, so the steps end with the page's scope. A failure fills the page only when there are
 * no libraries to show; otherwise a toast is enough.
 */
import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import type { PageContext } from '../../app/page';
import { FewAtATime } from '../../base/few-at-a-time';
import { inBackground } from '../../base/in-background';
import { Latest, type Step } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import type { EmbyItem } from '../../media-servers/emby-item';
import { isMovieLibrary, isVideoLibrary } from '../../media-servers/server-libraries';
import type { ServiceType } from '../../routes/routes';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { ServerPageServices } from '../server-page-services';
import { EmbyHomeCacheHelper, type HomeContent } from './emby-home-cache-helper';
import { ServerFavorites } from './server-favorites';

type Args = { connectionId: string; serviceType: ServiceType };

/** Other requests of the app must not wait behind those of a server with many libraries. */
const AT_ONCE = 3;

/** A server at a glance: what was seen last comes at once, what is new follows. */
export class ServerHomeState {
  connection: EmbyConnectionEntity | null = null;
  myMedia: readonly EmbyItem[] = [];
  continueWatching: readonly EmbyItem[] = [];
  /** The newest of each library, in the order of the libraries. */
  latest: readonly (readonly EmbyItem[])[] = [];
  isLoading = true;
  /** Why there is nothing to see. */
  failure: string | null = null;
  /**
   * Created here but not loaded: load() below leaves it alone, and its own load needs a
   * connection.
   */
  readonly favorites: ServerFavorites;
  readonly #loading: Latest;

  constructor(
    readonly services: ServerPageServices,
    readonly context: Pick<PageContext<Args>, 'args' | 'scope' | 'close'>,
  ) {
    makeObservable(this, {
      connection: observableRef,
      myMedia: observableRef,
      continueWatching: observableRef,
      latest: observableRef,
      isLoading: observable,
      failure: observable,
    });
    // Has to be set before load() is called below, since load uses it before its first await.
    this.#loading = new Latest(context.scope);
    this.favorites = new ServerFavorites(services.servers, context.scope);
    inBackground(this.load());
  }

  readonly load = async (): Promise<void> => {
    this.failure = null;
    this.isLoading = this.myMedia.length === 0;
    try {
      await this.#loading.run(async (step) => {
        // Started but not awaited yet, so that the cache is read while the connection is looked
        // up.
        const seenLast = EmbyHomeCacheHelper.getHomeCache(this.context.args);
        const connection = await step(this.#findConnection());
        // The user has already been told by #findConnection, so there is nothing to add here.
        if (!connection) return;
        this.#show(connection, await step(seenLast));
        await this.#loadFromServer(connection, step);
      });
    } catch (error) {
      const text = `加载数据失败: ${errorText(error)}`;
      dialogHost.showToast(text, 'warning');
      runInAction(() => {
        this.isLoading = false;
        // Libraries from the cache or from an earlier load stay in sight, and failure then stays
        // null.
        if (this.myMedia.length === 0) this.failure = text;
      });
    }
  };

  /** Its pictures can be asked for, too, as soon as this has been answered. */
  async #findConnection(): Promise<EmbyConnectionEntity | null> {
    const { connectionId, serviceType } = this.context.args;
    const { repository, servers } = this.services;
    const connection = await repository.getMediaServerConnection(connectionId, serviceType);
    if (connection) await servers.authHeader(connection);
    else if (!this.context.scope.closed) {
      // A page whose scope has closed meanwhile gets neither a toast nor a second close.
      dialogHost.showToast('连接信息不存在', 'warning');
      this.context.close();
    }
    return connection;
  }

  #show(connection: EmbyConnectionEntity, cached: HomeContent | null): void {
    runInAction(() => {
      this.connection = connection;
      // On a reload the libraries in sight are at least as new as the cache, so they are not
      // replaced by it.
      if (!cached || this.myMedia.length > 0) return;
      this.myMedia = cached.myMediaItems;
      this.continueWatching = cached.continueWatchingItems;
      this.latest = cached.latestItems;
      this.isLoading = false;
    });
  }

  /**
   * Only a refusal of the libraries makes this fail, since the resume list and the single rows
   * turn their errors into empty lists. The cache is written last, so a load that stops halfway
   * leaves the former copy in place.
   */
  async #loadFromServer(connection: EmbyConnectionEntity, step: Step): Promise<void> {
    const { servers } = this.services;
    const views = (await step(servers.getViews(connection))).Items.filter(isVideoLibrary);
    runInAction(() => {
      this.myMedia = views;
      this.isLoading = false;
    });
    // The error is handled inside the step, so only the server's refusal becomes an empty list,
    // and not an end of the run itself.
    const resumed = await step(
      servers.getResumeMedia(connection).then(
        ({ Items }) => Items,
        (error) => {
          console.warn(`No resume list: ${errorText(error)}`);
          return [];
        },
      ),
    );
    this.continueWatching = resumed;
    // The earlier rows stay until all libraries have answered, then all rows change at once.
    const latest = await step(this.#loadLatest(connection, views));
    this.latest = latest;
    await EmbyHomeCacheHelper.saveHomeCache(this.context.args, {
      myMediaItems: views,
      continueWatchingItems: resumed,
      latestItems: latest,
    });
  }

  /** A library that does not answer has an empty row. */
  #loadLatest(connection: EmbyConnectionEntity, views: readonly EmbyItem[]): Promise<EmbyItem[][]> {
    const few = new FewAtATime(AT_ONCE);
    // Promise.all keeps the order of the views, however late an answer comes. With 4 libraries, 3
    // are asked at first and the fourth when one of them is done, yet its row stays the fourth.
    return Promise.all(
      views.map((view) => {
        const type = isMovieLibrary(view) ? 'Movie' : 'Series';
        const ask = () => this.services.servers.getLatestMedia(connection, type, view.Id ?? '');
        // Caught for each library, because a single rejection would make Promise.all drop all the
        // other rows.
        return few.run(ask).catch((error) => {
          console.warn(`No latest items of ${view.Name}: ${errorText(error)}`);
          return [];
        });
      }),
    );
  }
}
