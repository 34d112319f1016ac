import type {
  AskOptions,
  ListingPage,
  ListRequest,
  PageMark,
  SourceDriver,
  SourceEntry,
  SourceFolder,
} from './source-driver';

interface ReadOptions<Entry extends SourceEntry> extends AskOptions {
  readonly scanned?: ListRequest['scanned'];
  /** Hears of each page as it comes. */
  readonly onPage?: (page: ListingPage<Entry>) => void;
}

/** All entries of a folder, page after page, in the source's own order; without a purpose as a scan. */
export async function readWholeFolder<Entry extends SourceEntry>(
  source: Pick<SourceDriver<Entry>, 'list'>,
  folder: SourceFolder,
  { purpose = 'scan', scanned, signal, onPage }: ReadOptions<Entry> = {},
): Promise<Entry[]> {
  const pages: (readonly Entry[])[] = [];
  const request = { purpose, sort: null, scanned, signal };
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
