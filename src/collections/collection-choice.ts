import { makeObservable, observable } from 'mobx';
import { tellOutcome } from '../ui/dialogs/tell-outcome';
import type { Playlists, VideoCollections } from './kinds';

const NONE = -1;
const NEW = -2;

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

/** The collection, or for music the playlist, that something is put into. */
export class CollectionChoice {
  chosenId = NONE;

  constructor(
    private readonly collections: Pick<VideoCollections | Playlists, 'all' | 'create'>,
    private readonly contentType: keyof typeof texts,
  ) {
    makeObservable(this, { chosenId: observable });
  }

  /** Null when none is chosen. */
  get collectionId(): number | null {
    return this.chosenId === NONE ? null : this.chosenId;
  }

  get label(): string {
    if (this.chosenId === NONE) return this.#texts.none;
    const chosen = this.#options.find(({ key }) => key === this.chosenId);
    return chosen?.label ?? this.#texts.unnamed;
  }

  /** For the dialog that asks for a new one's name. */
  get dialogTexts() {
    return this.#texts.dialog;
  }

  get options(): { key: number; label: string }[] {
    const { none, add } = this.#texts;
    return [{ key: NONE, label: none }, { key: NEW, label: add }, ...this.#options];
  }

  /** What the menu was closed with; nothing means no collection. True: a new one is wanted. */
  choose(id: number | undefined): boolean {
    if (id === NEW) return true;
    this.chosenId = id ?? NONE;
    return false;
  }

  /** Creates a collection and chooses it. */
  async add(name: string): Promise<void> {
    let id: number | null = null;
    const isCreated = await tellOutcome(
      async () => {
        const answer = await this.collections.create(name);
        id = answer.data.data?.id ?? null;
        return answer;
      },
      { done: '新增成功', failed: '新增失败' },
    );
    if (isCreated && this.#options.some(({ key }) => key === id)) this.chosenId = id!;
  }

  get #options(): { key: number; label: string }[] {
    return this.collections.all.flatMap(({ collectionId, name }) =>
      collectionId === null ? [] : { key: collectionId, label: name || this.#texts.unnamed },
    );
  }
  get #texts() {
    return texts[this.contentType];
  }
}
