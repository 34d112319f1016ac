import { computed, makeObservable, observableRef, runInAction } from 'mobx';
import { AppUserIdManager } from '../app/app-user-id-manager';
import { insertSorted } from '../base/insert-sorted';
import { Latest } from '../base/latest';
import { errorText } from '../base/mask-secrets';
import type { Scope } from '../base/scope';
import type {
  FileSort,
  ListingPage,
  PageMark,
  SourceDriver,
  SourceEntry,
  SourceFolder,
} from '../sources/source-driver';

/** A folder that the user has entered, seen from the one in which browsing began. */
interface PathStep {
  readonly id: string;
  readonly name: string;
  readonly thirdPartId: string;
}

/** A folder as it is on the screen: path and entries change together or not at all. */
interface Listing {
  readonly path: readonly PathStep[];
  /** In which the files stand. */
  readonly order: string;
  readonly files: readonly SourceEntry[];
  readonly next: PageMark | null;
}

const FIRST: Listing = { path: [], order: '', files: [], next: null };
const DEFAULT_SORT: FileSort = { field: 'name', order: 'asc' };

/**
 * Walks through the folders of one source. The last navigation wins; until its answer is there the
 * old folder stays, and when it fails, too.
 */
export class FileExplorerCubit {
  listing: Listing = FIRST;
  /** The folder that is being listed; null when nothing is. */
  target: readonly PathStep[] | null = null;
  isLoadingMore = false;
  /** Why the last listing failed; null when it succeeded. */
  error: Error | null = null;
  /** The next page did not arrive; it is not asked for again by itself. */
  hasLostPage = false;
  /** Null: never chosen, the source uses an order of its own. */
  chosenSort: FileSort | null = null;

  readonly #latest: Latest;
  /** Ends the question to the source that was asked last. */
  #callOff = new AbortController();
  #sortIsRead = false;
  /** Folders above the shown one as they were left, for sources that ask for it. */
  readonly #left = new Map<string, Listing>();

  constructor(
    readonly source: SourceDriver,
    readonly connectionId: string,
    scope: Scope,
  ) {
    this.#latest = new Latest(scope);
    scope.add(() => this.#callOff.abort());
    makeObservable(this, {
      listing: observableRef,
      target: observableRef,
      isLoadingMore: observableRef,
      error: observableRef,
      hasLostPage: observableRef,
      chosenSort: observableRef,
      isLoading: computed,
    });
  }

  get files(): readonly SourceEntry[] {
    return this.listing.files;
  }
  get path(): readonly PathStep[] {
    return this.listing.path;
  }
  get isLoading(): boolean {
    return this.target !== null;
  }
  get hasMore(): boolean {
    return this.listing.next !== null;
  }
  get sort(): FileSort {
    return this.chosenSort ?? this.source.firstSort ?? DEFAULT_SORT;
  }
  /** The folder on the screen, as its source knows it. */
  get folder(): SourceFolder {
    return this.#folderOf(this.path);
  }

  /** Lists the current folder, or the one that the user is entering, afresh; false when it failed. */
  loadFiles(): Promise<boolean> {
    return this.#list(this.target ?? this.path);
  }

  /** A second tap on a folder that is being listed changes nothing. */
  async enterDirectory(id: string): Promise<void> {
    const entry = this.files.find((each) => each.isDirectory && each.id === id);
    if (!entry || this.isEntering(id)) return;
    if (this.source.can.keepFolders) this.#left.set(pathKey(this.path), this.listing);
    const { name, thirdPartId } = entry;
    await this.#list([...this.path, { id, name, thirdPartId }]);
  }

  isEntering(id: string): boolean {
    const { target, path } = this;
    return target !== null && target.length > path.length && target.at(-1)!.id === id;
  }

  /** Returns to the folder with this many names in the path bar; 0 is the first one. */
  async backDirectory(depth: number): Promise<void> {
    if (depth < this.path.length) await this.#return(this.path.slice(0, depth));
  }

  get canGoBack(): boolean {
    return (this.target ?? this.path).length > 0;
  }

  /** One step back from where the user is heading: out of a folder that is still loading, too. */
  async goBack(): Promise<void> {
    if (this.canGoBack) await this.#return((this.target ?? this.path).slice(0, -1));
  }

  /** Adds the next page; false when it failed. */
  async loadMore(): Promise<boolean> {
    const { listing } = this;
    if (listing.next === null || this.isLoading || this.isLoadingMore) return true;
    runInAction(() => {
      this.isLoadingMore = true;
      this.hasLostPage = false;
    });
    try {
      await this.#latest.run(async (step) => {
        const page = await step(this.#ask(listing.path, listing.next));
        this.#show(this.#join(listing, page));
      });
      return true;
    } catch (error) {
      console.error(`加载更多文件失败: ${errorText(error)}`);
      runInAction(() => {
        this.isLoadingMore = false;
        this.hasLostPage = true;
      });
      return false;
    }
  }

  async setSort(sort: FileSort): Promise<void> {
    this.chosenSort = sort;
    this.#sortIsRead = true;
    this.#left.clear();
    void this.#storeSort(sort);
    await this.loadFiles();
  }

  async #return(path: readonly PathStep[]): Promise<void> {
    const left = this.#left.get(pathKey(path));
    if (left || pathKey(path) === pathKey(this.path)) {
      this.#latest.cancel();
      this.#callOff.abort();
      this.#show(left ?? this.listing);
    } else await this.#list(path);
  }

  async #list(path: readonly PathStep[]): Promise<boolean> {
    runInAction(() => {
      this.target = path;
      this.isLoadingMore = false;
      this.error = null;
    });
    try {
      await this.#latest.run(async (step) => {
        if (this.source.can.sort && !this.#sortIsRead) await step(this.#readSort());
        const page = await step(this.#ask(path, null));
        const order = `${this.sort.field} ${this.sort.order}`;
        this.#show(this.#join({ ...FIRST, path, order }, page));
      });
      return true;
    } catch (error) {
      runInAction(() => {
        this.target = null;
        this.error = error instanceof Error ? error : new Error(String(error));
      });
      return false;
    }
  }

  #ask(path: readonly PathStep[], mark: PageMark | null): Promise<ListingPage> {
    this.#callOff.abort();
    this.#callOff = new AbortController();
    const request = { purpose: 'browse', sort: this.chosenSort, mark } as const;
    return this.source.list(this.#folderOf(path), { ...request, signal: this.#callOff.signal });
  }

  #join(before: Listing, page: ListingPage): Listing {
    const order = this.source.order?.(this.sort);
    const files = order
      ? insertSorted(before.files, page.entries, order)
      : before.files.concat(page.entries);
    return { ...before, files, next: page.next };
  }

  #show(listing: Listing): void {
    runInAction(() => {
      this.listing = listing;
      this.target = null;
      this.isLoadingMore = false;
      this.hasLostPage = false;
      this.error = null;
    });
  }

  #folderOf(path: readonly PathStep[]): SourceFolder {
    return { connectionId: this.connectionId, thirdPartId: path.at(-1)?.thirdPartId ?? null };
  }

  async #readSort(): Promise<void> {
    const { type } = this.source;
    try {
      const field = await AppUserIdManager.getSortField(type);
      const order = await AppUserIdManager.getSortOrder(type);
      // The user may have chosen another one by now.
      if (!this.#sortIsRead && (field !== null || order !== null)) {
        this.chosenSort = readSort(field, order);
      }
    } catch (error) {
      console.error(`加载排序偏好失败: ${errorText(error)}`);
    }
    this.#sortIsRead = true;
  }

  async #storeSort({ field, order }: FileSort): Promise<void> {
    try {
      await AppUserIdManager.setSortField(this.source.type, field);
      await AppUserIdManager.setSortOrder(this.source.type, order);
    } catch (error) {
      console.error(`保存排序规则失败: ${errorText(error)}`);
    }
  }
}

function readSort(field: string | null, order: string | null): FileSort {
  return {
    field: field === 'time' || field === 'size' ? field : 'name',
    order: order === 'desc' ? 'desc' : 'asc',
  };
}

function pathKey(path: readonly PathStep[]): string {
  return JSON.stringify(path.map((step) => step.id));
}
