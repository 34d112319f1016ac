/*
 * Looks up films and series by name and keeps the results together with the query they belong to.
 * The connection is fetched once, when the state is created, and each search waits for that same
 * promise, so a search may start before it is there. Searches share one Latest, so a newer one
 * takes the place of an older one. Without a connection the page is closed after a toast.
 */
import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import type { PageContext } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import type { ServiceType } from '../../routes/routes';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { type ListedItem, toListedItem } from '../server-cards';
import type { ServerPageServices } from '../server-page-services';

type Args = { connectionId: string; serviceType: ServiceType };

/** Finds films and series of one server by their names. */
export class ServerSearchState {
  text = '';
  /** What the results belong to. */
  query = '';
  isSearching = false;
  movies: readonly ListedItem[] = [];
  series: readonly ListedItem[] = [];
  connection: EmbyConnectionEntity | null = null;
  /**
   * Errors of the lookup end as null, so a search that waits for this need not handle them again.
   */
  readonly #connecting: Promise<EmbyConnectionEntity | null>;
  readonly #searching: Latest;

  constructor(
    readonly services: ServerPageServices,
    readonly context: Pick<PageContext<Args>, 'args' | 'scope' | 'close'>,
  ) {
    makeObservable(this, {
      text: observable,
      query: observable,
      isSearching: observable,
      movies: observableRef,
      series: observableRef,
      connection: observableRef,
    });
    this.#searching = new Latest(context.scope);
    // Started after #searching has been set and without waiting, so the page can be used at once.
    this.#connecting = this.#loadConnection();
    inBackground(this.#connecting);
  }

  readonly type = (text: string): void => {
    this.text = text;
  };

  /**
   * Spreading the query counts code points and not UTF-16 units: '远' counts 1 and is sent as
   * namePrefix, '灯塔' counts 2 and is sent as searchTerm.
   */
  readonly search = async (): Promise<void> => {
    const query = this.text.trim();
    // Blank text leaves the results and the query of the last search as they are.
    if (query === '') return;
    this.isSearching = true;
    try {
      await this.#searching.run(async (step) => {
        const connection = await step(this.#connecting);
        if (!connection) return;
        // One character finds too much as a part of a name.
        const asked = [...query].length < 2 ? { namePrefix: query } : { searchTerm: query };
        const { servers } = this.services;
        // Both kinds must answer: one refusal fails the whole search, and neither list changes.
        const [movies, series] = await step(
          Promise.all([
            servers.searchMedia(connection, 'Movie', asked),
            servers.searchMedia(connection, 'Series', asked),
          ]),
        );
        // Changed in one action, so that no observer sees new results under the old query.
        runInAction(() => {
          this.query = query;
          this.movies = movies.Items.map(toListedItem);
          this.series = series.Items.map(toListedItem);
          this.isSearching = false;
        });
      });
    } catch (error) {
      // The query and both lists stay those of the last search that was answered.
      runInAction(() => (this.isSearching = false));
      dialogHost.showToast(`搜索失败: ${errorText(error)}`, 'warning');
    }
  };

  async #loadConnection(): Promise<EmbyConnectionEntity | null> {
    const { connectionId, serviceType } = this.context.args;
    const { repository, servers } = this.services;
    try {
      const connection = await repository.getMediaServerConnection(connectionId, serviceType);
      // Thrown inside the try, so a missing connection takes the same way out as a failed lookup:
      // toast, close and null.
      if (!connection) throw new Error('连接信息不存在');
      // Awaited before the connection is published, so observers do not see it until this has been
      // answered.
      await servers.authHeader(connection);
      runInAction(() => (this.connection = connection));
      return connection;
    } catch (error) {
      // If the user has already left, there is nobody to tell and no page to close.
      if (!this.context.scope.closed) {
        dialogHost.showToast(errorText(error), 'warning');
        this.context.close();
      }
      return null;
    }
  }
}
