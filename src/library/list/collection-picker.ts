/*
 * Keeps which titles the user has ticked and sends them to one collection. `toggle` and
 * `isSelected` go through the same key, so a tick belongs to the title and not to the row object,
 * and outlives a reload of the library. `add` checks its input, sends the ticked titles among
 * those on show, and only after a success tells the app and then the page.
 */
import { makeObservable, observableShallow } from 'mobx';
import { type AppEventBus, CollectionUpdatedEvent } from '../../app/events';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { mediaKey } from '../../database/library/title-key';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';

/** All files of one title are chosen together; film 100 and series 100 are two titles. */
function selectionKey(media: ScraperMediaEntity): string {
  // The prefix keeps matched titles apart from files without a match, which have only their path
  // and are chosen one by one.
  return media.mediaId === null ? media.path : `id:${mediaKey(media)}`;
}

/** Titles that are to go into one of the user's collections. */
export class CollectionPicker {
  readonly selected = new Set<string>();

  constructor(
    private readonly collectionId: number | null,
    private readonly api: Pick<VelmoraApiService, 'addCollectionMedia'>,
    private readonly events: AppEventBus,
    private readonly onAdded: () => void,
  ) {
    makeObservable(this, { selected: observableShallow });
  }

  isSelected(media: ScraperMediaEntity): boolean {
    return this.selected.has(selectionKey(media));
  }

  toggle(media: ScraperMediaEntity): void {
    const key = selectionKey(media);
    // `delete` returns true when the key was there, so a second tap only removes it.
    if (!this.selected.delete(key)) this.selected.add(key);
  }

  /** Adds those of the shown titles that are selected: what a filter hides stays out. */
  async add(displayed: readonly ScraperMediaEntity[]): Promise<void> {
    const { collectionId } = this;
    if (collectionId === null) return dialogHost.showToast('合集ID无效', 'warning');
    if (this.selected.size === 0) return dialogHost.showToast('请选择要添加的媒体', 'warning');
    const media = displayed
      .filter((one) => this.isSelected(one))
      .map(({ mediaId, mediaType, sourceType, path }) => ({
        collectionId,
        mediaId,
        mediaType,
        sourceType,
        path,
      }));
    const isAdded = await tellOutcome(() => this.api.addCollectionMedia({ collectionId }, media), {
      done: '添加成功',
      refused: '添加失败',
      failed: '添加失败',
    });
    // After a refusal or failure the selection and the page stay as they are, so the user can try
    // again.
    if (!isAdded) return;
    this.events.fire(new CollectionUpdatedEvent());
    this.onAdded();
  }
}
