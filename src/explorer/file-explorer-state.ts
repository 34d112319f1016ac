import { computed, makeObservable, observableRef, reaction, runInAction } from 'mobx';
import { appRouter } from '../app/navigator';
import type { PageContext } from '../app/page';
import { FileUtils } from '../base/file-utils';
import { inBackground } from '../base/in-background';
import { errorText } from '../base/mask-secrets';
import { CollectionChoice } from '../collections/collection-choice';
import { logcatd } from '../host/log';
import type { BrowseArgs } from '../routes/routes';
import { mediaPathKey, prefixOf } from '../sources/media-path-key';
import {
  type FileSort,
  type SourceDriver,
  type SourceEntry,
  SourceError,
} from '../sources/source-driver';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { EntrySelection } from './entry-selection';
import type { ExplorerServices } from './explorer-services';
import { FileExplorerCubit } from './file-explorer-cubit';
import { removeFromLibrary, removeFromMusicLibrary } from './library-removal';
import { playEntry } from './play-entry';
import { type KeyedEntry, RowCaptions } from './row-captions';
import { startScan } from './scan-start';

/** The next page is asked for this many rows before the end. */
const ROWS_AHEAD = 20;

/** The one page on which every source is browsed, scanned from, and cleared from the library. */
export class FileExplorerState {
  readonly cubit: FileExplorerCubit;
  readonly selection = new EntrySelection();
  readonly collections: CollectionChoice;
  readonly captions: RowCaptions;
  /** What keys of this source begin with; null until it is known. */
  prefix: string | null = null;
  #visible: readonly [first: number, last: number] = [0, 0];
  #isConfirming = false;
  #isStartingPlayer = false;
  /** How far each folder on the way down was scrolled, from the first one. */
  readonly #places: number[] = [];

  constructor(
    readonly source: SourceDriver,
    private readonly connectionId: string,
    private readonly args: BrowseArgs,
    private readonly services: ExplorerServices,
    private readonly context: Pick<PageContext, 'scope' | 'close' | 'onBack'>,
  ) {
    const { scope } = context;
    this.cubit = new FileExplorerCubit(source, connectionId, scope);
    this.collections = new CollectionChoice(
      services.collections[args.contentType],
      args.contentType,
    );
    this.captions = new RowCaptions(
      services.library,
      () => this.#visibleRows(),
      services.events,
      scope,
    );
    makeObservable(this, { prefix: observableRef, entries: computed });
    context.onBack(() => this.#leaveFolder());
    const whenFailed = (error: Error | null) => error && this.#reportFailure(error);
    scope.add(reaction(() => this.cubit.error, whenFailed));
    void this.cubit.loadFiles();
    void prefixOf(source, connectionId).then((prefix) => runInAction(() => (this.prefix = prefix)));
    if (this.isImport) inBackground(services.collections[args.contentType].load());
  }

  get isSelecting(): boolean {
    return this.args.isScraper || this.args.isdelete;
  }
  /** Opened to choose what a scan takes in; else, when selecting, what leaves the library. */
  get isImport(): boolean {
    return this.args.isScraper && !this.args.isdelete;
  }

  get title(): string {
    return this.isSelecting ? `已选择 ${this.selection.count} 项` : this.source.title;
  }
  get confirmLabel(): string {
    if (this.args.isdelete) return this.#isMusic ? '移出音乐库' : '移出影视库';
    return this.#isMusic ? '导入音乐库' : '导入影视库';
  }
  get failureText(): string {
    const { error } = this.cubit;
    const isTold = error instanceof SourceError && ['signedOut', 'busy'].includes(error.kind);
    return this.source.explainFailure?.(error) ?? (isTold ? error.message : '加载失败');
  }

  /** What the list shows, in the order of the source. */
  get entries(): readonly SourceEntry[] {
    return this.cubit.files.filter(
      (entry) =>
        !entry.name.startsWith('.') && (!this.#isMusic || entry.isDirectory || entry.isAudio),
    );
  }

  /** Where the list of the folder on the screen was left. */
  get place(): number {
    return this.#places[this.cubit.path.length] ?? 0;
  }
  keepPlace(offset: number): void {
    this.#places[this.cubit.path.length] = offset;
  }

  /** The rows on the screen have changed: their captions are read, and the next page in time. */
  showRows(first: number, last: number): void {
    this.#visible = [first, last];
    this.captions.rowsChanged();
    if (last + ROWS_AHEAD >= this.entries.length && !this.cubit.hasLostPage) {
      void this.cubit.loadMore();
    }
  }

  #visibleRows(): KeyedEntry[] {
    if (this.prefix === null) return [];
    const [first, last] = this.#visible;
    const entries = this.entries.slice(first, last + 1);
    return entries.map((entry) => ({ entry, key: this.keyOf(entry) }));
  }

  /** The media path key of an entry of the folder on the screen. */
  keyOf(entry: SourceEntry): string {
    return mediaPathKey(this.source, this.prefix ?? '', this.#basePath, entry);
  }

  tipsOf({ size, isDirectory, modifiedAt }: SourceEntry): string {
    const modified = new Date(modifiedAt);
    return this.source.shortDates
      ? FileUtils.generateFileTips(size, isDirectory, modified, false)
      : FileUtils.generateFileTips(size, isDirectory, modified, true, { separator: '|' });
  }

  tap(entry: SourceEntry): void {
    if (entry.isDirectory) {
      this.#places.length = this.cubit.path.length + 1;
      void this.cubit.enterDirectory(entry.id);
    } else if (entry.isVideo || (entry.isAudio && this.source.can.playMusic)) {
      void this.#play(entry);
    }
  }

  /** A double tap opens one player. */
  async #play(entry: SourceEntry): Promise<void> {
    if (this.#isStartingPlayer) return;
    this.#isStartingPlayer = true;
    const { folder } = this.cubit;
    await playEntry(this.services.player, this.source, entry, folder, this.keyOf(entry));
    this.#isStartingPlayer = false;
  }

  /** Goes up to a folder of the path bar, and there to the top; 0 is the first folder. */
  jumpTo(depth: number): void {
    if (depth >= this.cubit.path.length) return;
    this.#places.length = depth;
    void this.cubit.backDirectory(depth);
  }

  /** The folder is shown from its top then, as will be those above it. */
  sortBy(sort: FileSort): void {
    this.#places.fill(0);
    void this.cubit.setSort(sort);
  }

  isSelected(entry: SourceEntry): boolean {
    return this.selection.has(this.cubit.folder, entry);
  }
  toggle(entry: SourceEntry): void {
    this.selection.toggle(this.cubit.folder, entry);
  }
  /** Clears all marks, those in other folders too, or ticks everything here. */
  toggleAll(): void {
    if (this.selection.count > 0) this.selection.clear();
    else this.selection.addAll(this.cubit.folder, this.entries);
  }

  /** Acts on the ticked entries of the folder on the screen. */
  async confirm(): Promise<void> {
    const chosen = this.entries.filter((entry) => this.isSelected(entry));
    if (chosen.length === 0) {
      const task = this.args.isdelete ? '移出' : '整理';
      dialogHost.showToast(`请选择要${task}的文件`, 'warning');
      return;
    }
    // A second tap must not start a second scan.
    if (this.#isConfirming) return;
    this.#isConfirming = true;
    try {
      await (this.args.isdelete ? this.#remove(chosen) : this.#scan(chosen));
    } finally {
      this.#isConfirming = false;
    }
  }

  async #scan(entries: readonly SourceEntry[]): Promise<void> {
    const { source, connectionId } = this;
    const { contentType } = this.args;
    const { collectionId } = this.collections;
    const place = { source, connectionId, basePath: this.#basePath };
    const request = { ...place, entries, contentType, collectionId };
    if (await startScan(this.services, request)) appRouter.popUntil('MainRoute');
  }

  async #remove(entries: readonly SourceEntry[]): Promise<void> {
    const { source, connectionId } = this;
    this.prefix ??= await prefixOf(source, connectionId);
    const keys = entries.map((entry) => this.keyOf(entry));
    if (this.#isMusic) await removeFromMusicLibrary(this.services, keys);
    else await removeFromLibrary(this.services, source, connectionId, keys);
  }

  back(): void {
    if (!this.#leaveFolder()) this.context.close();
  }

  #leaveFolder(): boolean {
    if (!this.cubit.canGoBack) return false;
    void this.cubit.goBack();
    return true;
  }

  /** An empty page shows the failure itself; over a list it would go unseen. */
  #reportFailure(error: Error): void {
    logcatd(`_buildErrorView: error=${errorText(error)}`);
    if (this.cubit.files.length > 0) dialogHost.showToast(this.failureText, 'warning');
  }

  get #isMusic(): boolean {
    return this.args.contentType === 'music';
  }
  get #basePath(): string {
    return this.cubit.path.map((step) => step.name).join('/');
  }
}
