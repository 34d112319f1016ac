import { makeObservable, observable, observableShallow } from 'mobx';
import { type AppEventBus, CollectionUpdatedEvent } from '../../app/events';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { mediaKey } from '../../database/library/title-key';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';

type Rows = readonly ScraperMediaEntity[];

/** All files of one title are chosen together; film 100 and series 100 are two titles. */
export function selectionKey(media: Pick<ScraperMediaEntity, 'mediaId' | 'mediaType' | 'path'>) {
  return media.mediaId === null ? media.path : `id:${mediaKey(media)}`;
}

/** Titles that are to go into one of the user's collections. */
export class CollectionPicker {
  readonly selected = new Map<string, ScraperMediaEntity>();

  constructor(
    public collectionId: number | null,
    private readonly api: Pick<VelmoraApiService, 'addCollectionMedia'>,
    private readonly events: AppEventBus,
    private readonly onAdded: () => void,
    private readonly missingText = '合集ID无效',
  ) {
    makeObservable(this, { collectionId: observable, selected: observableShallow });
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
    const { collectionId } = this;
    const chosen = displayed.filter((media) => this.isSelected(media));
    const refusal = this.selected.size === 0 ? '请选择要添加的媒体' : this.missingText;
    if (this.selected.size === 0 || collectionId === null) {
      dialogHost.showToast(refusal, 'warning');
      return;
    }
    const media = chosen.map(({ mediaId, mediaType, sourceType, path }) => ({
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
    if (!isAdded) return;
    this.events.fire(new CollectionUpdatedEvent());
    this.onAdded();
  }
}
