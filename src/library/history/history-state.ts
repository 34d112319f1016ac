/*
 * Keeps the played titles in MobX state for a list with multiple selection, and carries out
 * deletions on it. Entries come from the repository through `load`, which asks for a short first
 * batch only when nothing is on show and then for the whole history; both answers pass through
 * `#show`. Deleting goes to the repository first and then loads again, so the list is not edited
 * in place. The selection is a set of media paths beside the entries, so a reload leaves it as it
 * is.
 */
import { makeObservable, observable, observableRef, observableShallow, runInAction } from 'mobx';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { DatabaseRepository } from '../../database/database-repository';
import type { HistoryWithMedia } from '../../database/history/history-operations';
import type { ScraperMediaHistoryEntity } from '../../database/history/scraper-media-history-entity';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { behindBox } from '../../ui/dialogs/behind-box';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';

export interface HistoryEntry {
  readonly history: ScraperMediaHistoryEntity;
  readonly media: ScraperMediaEntity;
}

type HistoryRepository = Pick<
  DatabaseRepository,
  | 'getRecentScraperMediaHistoryWithMedia'
  | 'getScraperMediaHistoryWithMedia'
  | 'deleteScraperMediaHistory'
  | 'clearAllScraperMediaHistory'
>;

/** So many fill the screen; they come before the others. */
const FIRST = 20;

/** What was played, the last first, one entry for each title. */
export class HistoryState {
  entries: readonly HistoryEntry[] = [];
  isLoading = false;
  isSelecting = false;
  /** By the path of the played file. */
  readonly selected = new Set<string>();
  /**
   * Runs the body of `load`; its answers are awaited through the `step` that it hands in.
   */
  readonly #latest: Latest;

  constructor(
    private readonly repository: HistoryRepository,
    scope: Scope,
  ) {
    makeObservable(this, {
      entries: observableRef,
      isLoading: observable,
      isSelecting: observable,
      selected: observableShallow,
    });
    this.#latest = new Latest(scope);
  }

  async load(): Promise<void> {
    // A reload with entries on show stays quiet; the loading state is for an empty list.
    this.isLoading = this.entries.length === 0;
    await this.#latest.run(async (step) => {
      if (this.entries.length === 0) {
        const first = this.repository.getRecentScraperMediaHistoryWithMedia(FIRST);
        // A failed first batch counts as empty and is not reported, since the full query follows
        // anyway and reports its own failure.
        const played = await step(first.catch(() => []));
        runInAction(() => this.#show(played));
      }
      // `allSettled` turns a rejection into a value, so the action below still runs and ends the
      // loading state. On failure the entries already on show remain.
      const [answer] = await step(
        Promise.allSettled([this.repository.getScraperMediaHistoryWithMedia()]),
      );
      if (answer.status === 'rejected') {
        dialogHost.showToast(`加载播放历史失败: ${errorText(answer.reason)}`, 'warning');
      }
      runInAction(() => {
        if (answer.status === 'fulfilled') this.#show(answer.value);
        this.isLoading = false;
      });
    });
  }

  #show(played: readonly HistoryWithMedia[]): void {
    // A history row without a media row is dropped. An empty first batch leaves `isLoading` on, so
    // the list does not look empty before the full answer.
    this.entries = played.flatMap(({ history, media }) => (media ? [{ history, media }] : []));
    if (this.entries.length > 0) this.isLoading = false;
  }

  /** Selecting begins with the entry that was held. */
  startSelecting(path: string): void {
    this.selected.clear();
    this.selected.add(path);
    this.isSelecting = true;
  }

  stopSelecting(): void {
    this.selected.clear();
    this.isSelecting = false;
  }

  selectAll(): void {
    for (const { history } of this.entries) this.selected.add(history.mediaPath);
  }

  toggle(path: string): void {
    // `delete` returns false when the path was not in the set, and then it is added.
    if (!this.selected.delete(path)) this.selected.add(path);
  }

  async delete(path: string): Promise<void> {
    await this.#change(() => this.repository.deleteScraperMediaHistory(path), {
      done: '播放记录已删除',
      failed: '删除失败',
    });
  }

  async clear(): Promise<void> {
    await tellOutcome(() => this.repository.clearAllScraperMediaHistory(true), {
      done: '所有播放记录已清空',
      failed: '清空失败',
    });
    await this.load();
  }

  /** One that cannot be deleted does not hold up the others. */
  async deleteSelected(): Promise<void> {
    let count = 0;
    await behindBox('正在删除...', async () => {
      // The set itself is walked across the awaits, so it may be cleared only after the loop. With
      // three paths and one failure, `count` ends at 2.
      for (const path of this.selected) {
        try {
          await this.repository.deleteScraperMediaHistory(path);
          count++;
        } catch (error) {
          console.error(`删除播放记录失败 ${path}: ${errorText(error)}`);
        }
      }
    });
    dialogHost.showToast(`已删除 ${count} 条播放记录`);
    this.stopSelecting();
    await this.load();
  }

  /**
   * After a failure it returns without loading, so the entries stay as they were.
   */
  async #change(work: () => Promise<void>, texts: { done: string; failed: string }): Promise<void> {
    try {
      await work();
    } catch (error) {
      dialogHost.showToast(`${texts.failed}: ${errorText(error)}`, 'warning');
      return;
    }
    dialogHost.showToast(texts.done);
    await this.load();
  }
}
