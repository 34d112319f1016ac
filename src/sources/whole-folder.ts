import type {
  ListingPage,
  ListRequest,
  PageMark,
  SourceDriver,
  SourceEntry,
  SourceFolder,
} from './source-driver';

interface ReadOptions<Entry extends SourceEntry> {
  /** Without it as a scan reads: at the pace that the source allows for long work. */
  readonly purpose?: ListRequest['purpose'];
  readonly isForEpisodes?: boolean;
  readonly scanned?: ListRequest['scanned'];
  readonly signal?: AbortSignal;
  /** Hears of each page as it comes. */
  readonly onPage?: (page: ListingPage<Entry>) => void;
}

/** All entries of a folder, page after page, in the source's own order. */
export async function readWholeFolder<Entry extends SourceEntry>(
  source: Pick<SourceDriver<Entry>, 'list'>,
  folder: SourceFolder,
  { purpose = 'scan', isForEpisodes, scanned, signal, onPage }: ReadOptions<Entry> = {},
): Promise<Entry[]> {
  const pages: (readonly Entry[])[] = [];
  const request = { purpose, isForEpisodes, sort: null, scanned, signal };
  let mark: PageMark | null = null;
  do {
    signal?.throwIfAborted();
    const page = await source.list(folder, { ...request, mark });
    pages.push(page.entries);
    onPage?.(page);
    mark = page.next;
  } while (mark !== null);
  return pages.flat();
}
