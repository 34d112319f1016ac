import { computed, makeObservable, observable, observableRef, runInAction } from 'mobx';
import { type BaseResponseInfo, checkSuccess, isSuccess, Refusal } from '../backend/envelope';
import { inBackground } from '../base/in-background';
import { errorText } from '../base/mask-secrets';
import { dialogHost } from '../ui/dialogs/dialog-host';

type Answer<Data = unknown> = Promise<{ data: BaseResponseInfo & { readonly data?: Data } }>;

/** A collection as the backend lists it: `sort` counts from 0, `status` is 1 when it is shown. */
interface ListedCollection {
  readonly collectionId: number | null;
  readonly name: string | null;
  readonly sort: number | null;
  readonly status: number | null;
}

interface EntryPage<Entry> {
  readonly records: readonly Entry[] | null;
  readonly pages: number | null;
}

/** What one kind of collections is asked for at the backend, and how the user hears of it. */
interface CollectionCalls<Collection, Entry, Written> {
  list(): Answer<Collection[] | null>;
  create(name: string): Answer<{ readonly id: number | null } | null>;
  rename(collection: Collection, collectionId: number, name: string): Answer;
  delete(collectionId: number): Answer;
  saveOrder(order: readonly Written[]): Answer;
  page(collectionId: number, page: number): Answer<EntryPage<Entry> | null>;
  add(collectionId: number, entries: readonly Entry[]): Answer;
  remove(entries: readonly Entry[]): Answer;
  readonly texts: { readonly noId: string; readonly notLoaded: string; readonly noEntries: string };
}

/**
 * The user's collections of one kind, films or songs: one list for all pages. Whoever changes one
 * changes it everywhere, and pages only look at it.
 */
export class UserCollections<Collection extends ListedCollection, Entry, Written> {
  /** As the backend lists them, those that are switched off included. */
  all: readonly Collection[] = [];
  /** False until the backend has answered once. */
  isKnown = false;
  #lastAsked = 0;
  #lastTaken = 0;
  #loading: Promise<void> = Promise.resolve();

  constructor(private readonly calls: CollectionCalls<Collection, Entry, Written>) {
    makeObservable(this, { all: observableRef, isKnown: observable, shown: computed });
  }

  /** In the user's order, without those that he has switched off. */
  get shown(): readonly Collection[] {
    const shown = this.all.filter(({ status }) => status === 1);
    return shown.sort((one, other) => (one.sort ?? 0) - (other.sort ?? 0));
  }

  load(): Promise<void> {
    this.#loading = this.#load(++this.#lastAsked);
    return this.#loading;
  }

  /** For pages whose subject the list is: a failure is said, and what was there stays. */
  async show(): Promise<void> {
    await this.load().catch((error) => this.#tell(error));
  }

  /** A later question may be answered first: an older answer changes nothing then. */
  async #load(question: number): Promise<void> {
    const { data: answer } = await this.calls.list();
    checkSuccess(answer, this.calls.texts.notLoaded);
    if (question < this.#lastTaken) return;
    this.#lastTaken = question;
    runInAction(() => {
      this.all = answer.data ?? [];
      this.isKnown = true;
    });
  }

  /** Answers the new collection's id with the rest; it is in the list by then, if the list came. */
  async create(name: string) {
    const answer = await this.#changed(this.calls.create(name));
    await this.#loading.catch(() => {});
    return answer;
  }

  rename(collection: Collection, name: string) {
    return this.#changed(this.calls.rename(collection, this.#idOf(collection), name));
  }

  delete(collection: Collection) {
    return this.#changed(this.calls.delete(this.#idOf(collection)));
  }

  saveOrder(order: readonly Written[]) {
    return this.#changed(this.calls.saveOrder(order));
  }

  add(collectionId: number, entries: readonly Entry[]) {
    return this.#changed(this.calls.add(collectionId, entries));
  }

  remove(entries: readonly Entry[]) {
    return this.#changed(this.calls.remove(entries));
  }

  /** All that a collection names, in pages. When one of them fails, those before it are answered. */
  async entries(collection: Collection): Promise<Entry[] | null> {
    const entries: Entry[] = [];
    try {
      const id = this.#idOf(collection);
      for (let page = 1, pages = 1; page <= pages; page++) {
        const { data: answer } = await this.calls.page(id, page);
        checkSuccess(answer, this.calls.texts.noEntries);
        entries.push(...(answer.data?.records ?? []));
        pages = answer.data?.pages ?? page;
      }
    } catch (error) {
      this.#tell(error);
      if (entries.length === 0) return null;
    }
    return entries;
  }

  /** The list follows by itself; nobody waits for it. */
  async #changed<T extends { data: BaseResponseInfo }>(change: Promise<T>): Promise<T> {
    const answer = await change;
    if (isSuccess(answer.data)) inBackground(this.load());
    return answer;
  }

  #idOf({ collectionId }: Collection): number {
    if (collectionId === null) throw new Refusal(this.calls.texts.noId);
    return collectionId;
  }

  #tell(error: unknown): void {
    const { notLoaded } = this.calls.texts;
    const text = error instanceof Refusal ? error.message : `${notLoaded}: ${errorText(error)}`;
    dialogHost.showToast(text, 'warning');
  }
}
