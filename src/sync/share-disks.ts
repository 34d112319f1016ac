import type { DatabaseRepository } from '../database/database-repository';
import type { SourceDriver, StoredFile } from '../sources/source-driver';

const FIRST_PAGE = { purpose: 'browse', sort: null, mark: null } as const;

/**
 * Tells films that somebody deleted from films whose disk is away: both are missing. Disks are mounted
 * at the top of a share: as the share itself, as a folder directly in it, or as one that the user chose
 * for his library. Without its disk such a folder is empty, or it is missing and nothing lies beside it.
 * Deeper down, an empty folder has only lost its film.
 */
export class ShareDisks {
  readonly #away: string[] = [];
  /** The share can tell whether these are there. */
  readonly #clear = new Set<string>();
  /** By folder, something that lies in it: sooner asked for again than a long folder is listed. */
  readonly #seen = new Map<string, string>();
  #share: string | null = null;
  #chosen: Promise<ReadonlySet<string>> | null = null;

  constructor(
    private readonly source: Pick<SourceDriver, 'type' | 'list' | 'isGone'>,
    private readonly connectionId: string,
    private readonly library: Pick<DatabaseRepository, 'getFolderSyncTrackersByType'>,
  ) {}

  /** Nobody need ask for a film whose disk was found to be away. */
  isKnownAway({ thirdPartId }: StoredFile): boolean {
    return this.#away.some((folder) => thirdPartId?.startsWith(`${folder}/`));
  }

  /**
   * The share could not tell whether this film is there. Where it cannot tell of a folder around it
   * either, as of an export that is away, nobody need ask for the other films in it.
   */
  async noteUnclear({ thirdPartId }: StoredFile): Promise<void> {
    const folders: string[] = [];
    for (let folder = around(thirdPartId ?? ''); folder; folder = around(folder)) {
      if (!this.#clear.has(folder)) folders.unshift(folder);
    }
    for (const folder of folders) {
      const isClear = await this.#isMissing(folder).then(
        () => true,
        () => false,
      );
      if (!isClear) {
        this.#away.push(folder);
        return;
      }
      this.#clear.add(folder);
    }
  }

  /** Of a missing film; fails when that cannot be told. */
  async isAway({ thirdPartId }: StoredFile): Promise<boolean> {
    for (const folder of await this.#mountsAround(thirdPartId ?? '')) {
      const isEmpty = await this.#isEmpty(folder);
      if (isEmpty) this.#away.push(folder);
      // What lies around a folder that is there is not empty.
      if (isEmpty !== null) return isEmpty;
    }
    // Nothing lies in the share at all.
    this.#away.push('');
    return true;
  }

  /** Where disks may be mounted, the innermost folder first; none when the share itself is empty. */
  async #mountsAround(file: string): Promise<string[]> {
    this.#share ??= await this.#findShare();
    const share = this.#share;
    if (share === null) return [];
    this.#chosen ??= this.#readChosen();
    const chosen = await this.#chosen;
    const folders: string[] = [];
    for (let folder = around(file); folder.length > share.length; folder = around(folder)) {
      if (around(folder) === share || chosen.has(folder)) folders.push(folder);
    }
    return [...folders, share];
  }

  async #findShare(): Promise<string | null> {
    const entry = await this.#firstIn(null);
    return entry && around(entry);
  }

  /** With the folders around them, which are empty when a chosen one went with its disk. */
  async #readChosen(): Promise<ReadonlySet<string>> {
    const { type } = this.source;
    const trackers = await this.library.getFolderSyncTrackersByType(type, this.connectionId);
    return new Set(trackers.flatMap(({ folderId }) => [folderId, around(folderId)]));
  }

  /** Null: there is no such folder. */
  async #isEmpty(folder: string): Promise<boolean | null> {
    const seen = this.#seen.get(folder);
    if (seen !== undefined && !(await this.#isMissing(seen))) return false;
    if (await this.#isMissing(folder)) return null;
    const entry = await this.#firstIn(folder);
    if (entry !== null) this.#seen.set(folder, entry);
    return entry === null;
  }

  #isMissing(thirdPartId: string): Promise<boolean> {
    const file = { path: '', thirdPartId, connectionId: this.connectionId };
    return this.source.isGone(file, { purpose: 'scan' });
  }

  /** Systems leave hidden files of their own behind. */
  async #firstIn(folder: string | null): Promise<string | null> {
    const place = { connectionId: this.connectionId, thirdPartId: folder };
    const { entries } = await this.source.list(place, FIRST_PAGE);
    return entries.find(({ name }) => !name.startsWith('.'))?.thirdPartId ?? null;
  }
}

function around(path: string): string {
  return path.slice(0, Math.max(0, path.lastIndexOf('/')));
}
