/*
 * Asks a server for favourite films and series in two requests and joins the answers into one
 * observable list. Both requests go out together in one run of Latest, which is tied to the scope
 * from the constructor. A refusal becomes the failure only when no item at all came back.
 */
import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import type { EmbyItem } from '../../media-servers/emby-item';
import type { EmbyRepositoryImpl } from '../../media-servers/emby-repository-impl';
import { ItemQuery } from '../../media-servers/item-query';

/** The films and series that the user has marked on a server. */
export class ServerFavorites {
  items: readonly EmbyItem[] = [];
  isLoading = false;
  failure: string | null = null;
  readonly #loading: Latest;

  constructor(
    private readonly servers: Pick<EmbyRepositoryImpl, 'getItem'>,
    scope: Scope,
  ) {
    makeObservable(this, { items: observableRef, isLoading: observable, failure: observable });
    this.#loading = new Latest(scope);
  }

  /** One kind that cannot be had does not hide the other. */
  async load(connection: EmbyConnectionEntity): Promise<void> {
    // A reload keeps the old items in sight, so waiting is shown only when there are none.
    this.isLoading = this.items.length === 0;
    this.failure = null;
    await this.#loading.run(async (step) => {
      const answers = await step(
        Promise.allSettled(
          ['movie', 'series'].map((type) =>
            this.servers.getItem(connection, ItemQuery.favorites(type)),
          ),
        ),
      );
      const found = answers.flatMap((one) => (one.status === 'fulfilled' ? [one.value.Items] : []));
      // Films are asked for first, so when both kinds are refused the films' reason is kept.
      const [refusal] = answers.flatMap((one) => (one.status === 'rejected' ? [one.reason] : []));
      runInAction(() => {
        this.isLoading = false;
        // With films refused and 3 series found, items gets those 3 and failure stays null.
        const items = found.flat();
        // Nothing of one kind does not mean that there is nothing.
        if (refusal !== undefined && items.length === 0) this.failure = errorText(refusal);
        else this.items = items;
      });
    });
  }
}
