/*
 * Holds the choice of the collection or playlist that a scan fills, and the menu around it. The
 * content type picks the backend calls and the texts. The list is loaded, offered as options, and
 * choose takes what the menu returns; when that asks for a new one, the caller gets a name and
 * hands it to add, which reloads the list before choosing.
 */
import { makeObservable, observableRef, runInAction } from 'mobx';
import { errorText } from '../base/mask-secrets';
import type { ContentType } from '../routes/routes';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { showLoadingOverlay } from '../ui/dialogs/loading-overlay';
import type { ExplorerBackend } from './explorer-services';

/**
 * Both menu keys are negative to stay apart from real ids, which collectionId takes to be zero or
 * more.
 */
const NO_COLLECTION = -1;
const ADD_COLLECTION = -2;

const texts = {
  video: {
    none: '无合集',
    add: '添加合集',
    unnamed: '未命名合集',
    dialog: {}, // its own texts speak of collections
  },
  music: {
    none: '无歌单',
    add: '添加歌单',
    unnamed: '未命名歌单',
    dialog: {
      title: '歌单名称',
      hintText: '在此处输入新歌单名称',
      emptyNameToast: '请输入歌单名称',
    },
  },
};

/** A collection or playlist, as far as a scan needs to know it. */
interface ScanCollection {
  readonly collectionId: number | null;
  readonly name: string | null;
}

/** The collection, or for music the playlist, that a scan fills. */
export class CollectionChoice {
  collections: readonly ScanCollection[] = [];
  chosenId = NO_COLLECTION;
  #isLoading = false;

  constructor(
    private readonly backend: ExplorerBackend,
    private readonly contentType: ContentType,
  ) {
    makeObservable(this, { collections: observableRef, chosenId: observableRef });
  }

  /** For the scan: null when none is chosen. */
  get collectionId(): number | null {
    return this.chosenId < 0 ? null : this.chosenId;
  }

  /**
   * A chosen id that the list does not hold reads as unnamed, not as none.
   */
  get label(): string {
    return this.chosenId === NO_COLLECTION
      ? this.#texts.none
      : this.#nameOf(this.collections.find((each) => each.collectionId === this.chosenId));
  }

  /** For the dialog that asks for a new one's name. */
  get dialogTexts() {
    return this.#texts.dialog;
  }

  get options(): { key: number; label: string }[] {
    return [
      { key: NO_COLLECTION, label: this.#texts.none },
      { key: ADD_COLLECTION, label: this.#texts.add },
      ...this.collections.flatMap((each) =>
        each.collectionId === null ? [] : { key: each.collectionId, label: this.#nameOf(each) },
      ),
    ];
  }

  /** What the menu was closed with; nothing means no collection. True: a new one is wanted. */
  choose(id: number | undefined): boolean {
    // The earlier choice stays as it was until a new collection has been created.
    if (id === ADD_COLLECTION) return true;
    this.chosenId = id ?? NO_COLLECTION;
    return false;
  }

  async load(): Promise<void> {
    // A call during a running load returns at once, without waiting for it.
    if (this.#isLoading) return;
    this.#isLoading = true;
    try {
      const { data: answer } = await (this.#isMusic
        ? this.backend.getMusicCollectionList()
        : this.backend.getCollectionList());
      // The list is replaced as a whole, since only its reference is observed; a refused answer
      // leaves the old one.
      if (isSuccess(answer)) runInAction(() => (this.collections = answer.data ?? []));
    } catch (error) {
      console.error(`加载合集列表失败: ${errorText(error)}`);
    }
    this.#isLoading = false;
  }

  /** Creates a collection and chooses it. */
  async add(name: string): Promise<void> {
    const close = showLoadingOverlay();
    try {
      const { data: answer } = await (this.#isMusic
        ? this.backend.addMusicCollection({ name })
        : this.backend.addCollection({ name }));
      close();
      if (!isSuccess(answer)) {
        dialogHost.showToast(answer.msg ?? '新增失败', 'warning');
        return;
      }
      dialogHost.showToast('新增成功');
      await this.load();
      // Without an id in the answer this is -1. An id is chosen only when the reloaded list holds
      // it, so a reload that failed leaves the earlier choice in place.
      const id = answer.data?.id ?? NO_COLLECTION;
      if (this.collections.some((each) => each.collectionId === id)) this.chosenId = id;
    } catch (error) {
      close();
      dialogHost.showToast(`新增失败: ${errorText(error)}`, 'warning');
    }
  }

  get #isMusic(): boolean {
    return this.contentType === 'music';
  }
  get #texts() {
    return texts[this.contentType];
  }
  #nameOf(collection: ScanCollection | undefined): string {
    return collection?.name ?? this.#texts.unnamed;
  }
}

/**
 * Either sign is enough: success null with code 200 passes.
 */
function isSuccess(answer: { success: boolean | null; code: number | null }): boolean {
  return answer.success === true || answer.code === 200;
}
