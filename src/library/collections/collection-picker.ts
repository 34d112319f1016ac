import { makeObservable, observableShallow } from 'mobx';
import { itemsOf } from '../../collections/collected-titles';
import type { VideoCollections } from '../../collections/kinds';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { mediaKey, titleKeyOf } from '../../database/library/title-key';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';

type Rows = readonly ScraperMediaEntity[];

/** All files of one title are chosen together; film 100 and series 100 are two titles. */
export function selectionKey(media: Pick<ScraperMediaEntity, 'mediaId' | 'mediaType' | 'path'>) {
  return titleKeyOf(media) ? `id:${mediaKey(media)}` : media.path;
}

/** Titles that are to go into one of the user's collections. */
export class CollectionPicker {
  readonly selected = new Map<string, ScraperMediaEntity>();

  constructor(
    /** Which collection: the one that the page was opened for, or what the user chooses there. */
    private readonly target: { readonly collectionId: number | null },
    private readonly collections: Pick<VideoCollections, 'add'>,
    private readonly onAdded: () => void,
    private readonly missingText = '合集ID无效',
  ) {
    makeObservable(this, { selected: observableShallow });
  }

  isSelected(media: ScraperMediaEntity): boolean {
    return this.selected.has(selectionKey(media));
  }

  toggle(media: ScraperMediaEntity): void {
    const key = selectionKey(media);
    if (!this.selected.delete(key)) this.selected.set(key, media);
  }

  /** `displayed`: only those of the selected that stand there; what a filter hides stays out. */
  async add(displayed: Rows = [...this.selected.values()]): Promise<void> {
    const { collectionId } = this.target;
    const chosen = displayed.filter((media) => this.isSelected(media));
    const refusal = this.selected.size === 0 ? '请选择要添加的媒体' : this.missingText;
    // The favourites have the id -1: they are no collection of the backend.
    if (this.selected.size === 0 || collectionId === null || collectionId === -1) {
      dialogHost.showToast(refusal, 'warning');
      return;
    }
    const items = itemsOf(chosen, collectionId);
    const texts = { done: '添加成功', failed: '添加失败' };
    const isAdded = await tellOutcome(() => this.collections.add(collectionId, items), texts);
    if (isAdded) this.onAdded();
  }
}
