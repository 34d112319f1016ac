import { computed, makeObservable, observable, observableRef, runInAction } from 'mobx';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import type { VelmoraPlayer } from '../../player/velmora-player';
import { behindBox } from '../../ui/dialogs/behind-box';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { Download } from '../download';
import type { DownloadManager } from '../download-manager';
import { Marked } from '../marked';
import { playDownload } from '../play-download';

interface ListServices {
  readonly manager: DownloadManager;
  readonly repository: Pick<DatabaseRepository, 'getDownloadedMedia'>;
  readonly player: Pick<VelmoraPlayer, 'playScraperMedia' | 'playScraperMediaOnEpisode'>;
}

/** A heading, or a download below it. */
export type ListPart = 'unfinished' | 'completed';

/**
 * All downloads of the user: what is still to come, then what can be watched. Without a network the
 * other way round.
 */
export class DownloadListState {
  isLoading = true;
  isSelecting = false;
  readonly marked = new Marked<Download>();
  /** Rows of the library by their paths, for the posters. */
  media: ReadonlyMap<string, ScraperMediaEntity> = new Map();

  constructor(
    private readonly services: ListServices,
    /** Nothing lies below this page: the app was opened without a network. */
    readonly isFirstPage: boolean,
  ) {
    makeObservable(this, {
      isLoading: observable,
      isSelecting: observable,
      media: observableRef,
      unfinished: computed,
      completed: computed,
      parts: computed,
    });
  }

  get downloads(): readonly Download[] {
    return this.services.manager.downloads;
  }

  get unfinished(): readonly Download[] {
    return this.downloads.filter(({ isCompleted }) => !isCompleted);
  }

  get completed(): readonly Download[] {
    return this.downloads.filter(({ isCompleted }) => isCompleted);
  }

  /** The halves of the list that hold something, in their order. */
  get parts(): readonly ListPart[] {
    const parts: ListPart[] = ['unfinished', 'completed'];
    if (this.isFirstPage) parts.reverse();
    return parts.filter((part) => this[part].length > 0);
  }

  async load(): Promise<void> {
    try {
      await this.services.manager.ensureInitialized();
      const rows = await this.services.repository.getDownloadedMedia();
      runInAction(() => (this.media = new Map(rows.map((row) => [row.path, row]))));
    } catch (error) {
      dialogHost.showToast(`加载下载列表失败: ${errorText(error)}`, 'warning');
    }
    runInAction(() => (this.isLoading = false));
  }

  tap(download: Download): void {
    const { manager, player } = this.services;
    const { task } = download;
    if (this.isSelecting) this.marked.toggle(download);
    else if (download.isCompleted) {
      inBackground(playDownload(player, task, this.media.get(task.mediaPath)));
    } else if (download.isUnderWay) manager.pause([download]);
    else manager.resume([download]);
  }

  get isAnyUnderWay(): boolean {
    return this.unfinished.some(({ isUnderWay }) => isUnderWay);
  }

  /** Pauses all, or goes on with all when none is under way. */
  switchAll(): void {
    const { manager } = this.services;
    if (this.isAnyUnderWay) manager.pause(this.unfinished);
    else manager.resume(this.unfinished);
  }

  startSelecting(download?: Download): void {
    this.marked.set(download ? [download] : []);
    this.isSelecting = true;
  }

  stopSelecting(): void {
    this.isSelecting = false;
    this.marked.set([]);
  }

  async removeMarked(): Promise<void> {
    try {
      await behindBox('正在删除...', () => this.services.manager.remove([...this.marked.items]));
      this.stopSelecting();
    } catch (error) {
      dialogHost.showToast(`删除失败: ${errorText(error)}`, 'warning');
    }
  }
}
