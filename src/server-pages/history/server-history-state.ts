/*
 * Keeps the list of resumable items of one server and removes entries from it on request. The
 * constructor starts the first load, and load can be called again to retry. A failed load is told
 * both by a toast and by failure, while a failed delete shows a toast and leaves the list as it
 * was.
 */
import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import type { EmbyItem } from '../../media-servers/emby-item';
import type { EmbyRepositoryImpl } from '../../media-servers/emby-repository-impl';
import { dialogHost } from '../../ui/dialogs/dialog-host';

/** What was begun on a server and not finished. */
export class ServerHistoryState {
  items: readonly EmbyItem[] = [];
  isLoading = true;
  failure: string | null = null;
  readonly #loading: Latest;

  constructor(
    readonly servers: EmbyRepositoryImpl,
    readonly connection: EmbyConnectionEntity,
    scope: Scope,
  ) {
    makeObservable(this, { items: observableRef, isLoading: observable, failure: observable });
    this.#loading = new Latest(scope);
    inBackground(this.load());
  }

  readonly load = async (): Promise<void> => {
    this.isLoading = true;
    this.failure = null;
    try {
      await this.#loading.run(async (step) => {
        const { Items } = await step(this.servers.getResumeMedia(this.connection));
        // One action for both fields, so the screen goes from the spinner to the list without
        // flashing the empty note.
        runInAction(() => {
          this.items = Items;
          this.isLoading = false;
        });
      });
    } catch (error) {
      const text = `加载播放历史失败: ${errorText(error)}`;
      dialogHost.showToast(text, 'warning');
      runInAction(() => {
        this.failure = text;
        this.isLoading = false;
      });
    }
  };

  /** It leaves the list when the server has let it go. */
  async delete(item: EmbyItem): Promise<void> {
    try {
      await this.servers.clearPosition(this.connection, item.Id ?? '');
      // Filters the list as it stands after the request, by object identity. The new array is
      // needed because items is tracked by reference.
      runInAction(() => (this.items = this.items.filter((other) => other !== item)));
    } catch (error) {
      dialogHost.showToast(`删除失败: ${errorText(error)}`, 'warning');
    }
  }
}
