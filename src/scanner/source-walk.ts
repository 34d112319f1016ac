import { type ScraperMedia, scraperMedia } from '../backend/title-lookup';
import { runGivingWay } from '../base/give-way';
import { errorText } from '../base/mask-secrets';
import { mapInSteps } from '../base/steps';
import { RemovedFiles } from '../database/library/removed-files';
import type { EpisodeCacheHelper } from '../episodes/episode-cache-helper';
import { logcatd, logcate } from '../host/log';
import { TvSeriesNamingUtils } from '../recognition/tv-series-naming-utils';
import { mediaPathKey, prefixOf, shownPath } from '../sources/media-path-key';
import {
  type FoundHow,
  type ListingPage,
  type SourceEntry,
  SourceError,
} from '../sources/source-driver';
import { isThere, isUnanswered } from '../sources/source-presence';
import { readWholeFolder } from '../sources/whole-folder';
import { cacheEpisodes } from './cache-episodes';
import { type KnownFilesLibrary, knownFiles } from './known-files';
import { LogLines } from './log-lines';
import type { ScanRequest } from './scan-request';

/** The source does not answer any more. */
export class SourceAway extends Error {}

/** Each is a question to the source. */
const CHECKS_AT_ONCE = 50;

/** How deep a tracked folder is looked through, itself included. */
const TRACKED_LEVELS = { drive: 3, share: 4 };

interface WalkServices {
  readonly library: KnownFilesLibrary;
  readonly episodes: Pick<EpisodeCacheHelper, 'saveEpisodeCache'>;
  /** Ends the walk. */
  readonly signal: AbortSignal;
  /** A film, an episode, the folder of a series or a song that is to be recognised. */
  found(item: ScraperMedia): void;
  /** Files of one folder that the library has already. */
  known?(paths: readonly string[]): void;
  /** So many entries were listed. */
  listed(count: number): void;
  /** A folder that could not be read to its end. */
  failed(): void;
}

/**
 * Looks through what the user has chosen, one folder at a time, each subfolder at its place in the
 * list. The source's driver tells what differs between sources.
 */
export class SourceWalk {
  #prefix = '';
  #isRemoved: (key: string) => boolean = () => false;
  readonly #isMusic: boolean;
  readonly #deepest: number;
  #depth = 0;
  #isAway = false;

  constructor(
    private readonly request: ScanRequest,
    private readonly services: WalkServices,
  ) {
    this.#isMusic = request.contentType === 'music';
    const { isTracked, source } = request;
    this.#deepest = isTracked
      ? TRACKED_LEVELS[source.hasConnections ? 'share' : 'drive']
      : Infinity;
  }

  /** Fails with `SourceAway` when the rest could not be asked for. */
  async run(): Promise<void> {
    const { source, connectionId, entries, basePath, isRestart } = this.request;
    this.#prefix = await prefixOf(source, connectionId);
    const library = this.#isMusic ? 'music' : 'video';
    const keys = entries.map((entry) => this.#keyOf(entry, basePath));
    if (!isRestart) await RemovedFiles.choose(library, keys);
    this.#isRemoved = await RemovedFiles.reader(library);
    const there = isRestart ? await this.#withoutGone(entries, keys) : entries;
    await this.#takeEntries(there, basePath, 'chosen');
    if (this.#isAway) throw new SourceAway(`${source.title}没有回答`);
  }

  /** A file that was chosen long ago may be gone; a folder says so itself when it is listed. */
  async #withoutGone(entries: readonly SourceEntry[], keys: readonly string[]) {
    const { source, connectionId } = this.request;
    const how = { purpose: 'scan', signal: this.services.signal } as const;
    let isSilent = false;
    const isGone = ({ thirdPartId }: SourceEntry, path: string) =>
      source.isGone({ path, thirdPartId, connectionId }, how).catch((error) => {
        isSilent ||= isUnanswered(error);
        return false;
      });
    const there: SourceEntry[] = [];
    for (let start = 0; start < entries.length; start += CHECKS_AT_ONCE) {
      const some = entries.slice(start, start + CHECKS_AT_ONCE);
      const gone = await Promise.all(
        some.map((entry, index) => !entry.isDirectory && isGone(entry, keys[start + index]!)),
      );
      there.push(...some.filter((_, index) => !gone[index]));
      if (isSilent) await this.#noteSilence();
      if (this.#isAway) break;
    }
    return there;
  }

  /** `above` is the path of the folder that holds the entries. */
  async #takeEntries(entries: readonly SourceEntry[], above: string, how: FoundHow) {
    const files = await this.#newFiles(entries, above, how);
    for (const entry of entries) {
      const file = files.get(entry);
      if (file) this.services.found(file);
      else if (how === 'chosen' ? entry.isDirectory : this.#enters(entry)) {
        await this.#walkFolder(entry, above);
      }
    }
  }

  /** What one folder fails with does not hold up the others. */
  async #walkFolder(folder: SourceEntry, above: string): Promise<void> {
    if (this.#depth === this.#deepest || this.#isAway) return;
    const path = shownPath(above, folder.name);
    this.#depth++;
    try {
      const entries = await this.#list(folder, path);
      const isSeries = !this.#isMusic && (await this.#isSeries(entries, folder, above));
      if (isSeries) await this.#takeSeries(folder, above, entries);
      else await this.#takeEntries(entries, path, 'found');
    } catch (error) {
      await this.#passOver(folder, path, error);
    } finally {
      this.#depth--;
    }
  }

  /** When a page fails, what came before it is still taken. */
  async #list(folder: SourceEntry, path: string): Promise<SourceEntry[]> {
    const { source, connectionId, contentType } = this.request;
    const { thirdPartId } = folder;
    let entries: SourceEntry[] = [];
    const onPage = ({ entries: page }: ListingPage) => {
      this.services.listed(page.length);
      // The explorer hides these, too: folders of the system, thumbnails, files in a bin.
      entries = entries.concat(page.filter(({ name }) => !name.startsWith('.')));
    };
    const options = { scanned: { path, contentType }, signal: this.services.signal, onPage };
    try {
      await readWholeFolder(source, { connectionId, thirdPartId }, options);
    } catch (error) {
      await this.#passOver(folder, path, error);
    }
    return entries;
  }

  /** A folder that is gone is no failure; one that the source withheld is, and the user hears of it. */
  async #passOver({ thirdPartId }: SourceEntry, path: string, error: unknown): Promise<void> {
    this.services.signal.throwIfAborted();
    if (error instanceof SourceError && error.kind === 'missing') return;
    const { contentType } = this.request;
    const line = this.#rules.log.failedFolder(contentType, { id: thirdPartId, path });
    logcate(line + errorText(error));
    if (isUnanswered(error)) await this.#noteSilence();
  }

  async #noteSilence(): Promise<void> {
    const { source, connectionId } = this.request;
    this.services.failed();
    this.#isAway ||= !(await isThere(source, connectionId));
  }

  async #isSeries(entries: readonly SourceEntry[], folder: SourceEntry, above: string) {
    const isVideo = (entry: SourceEntry) => this.#rules.isVideo(entry, 'found');
    // Numbered photos are no episodes, even where subtitles count.
    if (!entries.some(isVideo)) return false;
    const names = entries.filter(this.#rules.countsForSeries ?? isVideo).map(({ name }) => name);
    // The name of the share counts too; of the other sources the user sees the whole path.
    const { hasConnections } = this.request.source;
    const path = hasConnections ? this.#keyOf(folder, above) : shownPath(above, folder.name);
    return runGivingWay(TvSeriesNamingUtils.decideInSteps(path, names));
  }

  /** The backend is asked about the whole folder; other seasons may lie in folders inside it. */
  async #takeSeries(folder: SourceEntry, above: string, entries: readonly SourceEntry[]) {
    const key = this.#keyOf(folder, above);
    const isKnown = (await this.#known([folder], [key])).has(key);
    const line = this.#rules.log.known('folder');
    if (isKnown && line) logcatd(line + key);
    if (!isKnown && !this.#isRemoved(key)) {
      await cacheEpisodes(this.services.episodes, this.request.source, entries, key);
      this.services.found(this.#itemOf(folder, above, null));
    }
    if (isKnown && !this.#rules.entersKnownSeries) return;
    const path = shownPath(above, folder.name);
    for (const entry of entries) if (this.#enters(entry)) await this.#walkFolder(entry, path);
  }

  /** A "bdmv" folder holds the pieces of one film. */
  #enters({ isDirectory, name }: SourceEntry): boolean {
    if (!isDirectory) return false;
    return (this.#isMusic && this.#rules.entersDiscsForMusic) || name.toLowerCase() !== 'bdmv';
  }

  /** The videos or songs among the entries, without those that the library has. */
  async #newFiles(entries: readonly SourceEntry[], above: string, how: FoundHow) {
    const { isAudio, isVideo, log: lines } = this.#rules;
    const accepts = this.#isMusic ? isAudio : isVideo;
    const knownLine = lines.known(this.#isMusic ? 'audio' : 'video');
    const files = entries.filter((entry) => accepts(entry, how));
    const keys = await runGivingWay(mapInSteps(files, (entry) => this.#keyOf(entry, above)));
    const known = await this.#known(files, keys);
    const items = new Map<SourceEntry, ScraperMedia>();
    const log = new LogLines();
    const take = (entry: SourceEntry, index: number) => {
      if (this.#isRemoved(keys[index]!)) return;
      if (!known.has(keys[index]!)) {
        items.set(entry, this.#itemOf(entry, above, this.#mediaTypeOf(entry, how, log)));
      } else if (knownLine) log.add(knownLine + keys[index]);
    };
    await runGivingWay(mapInSteps(files, take));
    log.write();
    if (known.size > 0) this.services.known?.([...known]);
    return items;
  }

  #known(entries: readonly SourceEntry[], keys: readonly string[]): Promise<Set<string>> {
    return knownFiles(this.services.library, this.request, entries, keys);
  }

  #mediaTypeOf({ name }: SourceEntry, how: FoundHow, log: LogLines): 'tv' | null {
    if (this.#isMusic || (how === 'chosen' && !this.#rules.marksChosenEpisodes)) return null;
    return TvSeriesNamingUtils.isTVSeriesEpisode(name, log.add) ? 'tv' : null;
  }

  #itemOf(entry: SourceEntry, above: string, mediaType: 'tv' | null): ScraperMedia {
    const { source, connectionId } = this.request;
    const showsPath = !this.#isMusic && source.scan.sendsShownPaths;
    return scraperMedia({
      thirdPartId: entry.thirdPartId,
      path: showsPath ? shownPath(above, entry.name) : this.#keyOf(entry, above),
      mediaType,
      connectionId: source.hasConnections ? connectionId : null,
    });
  }

  #keyOf(entry: SourceEntry, above: string): string {
    return mediaPathKey(this.request.source, this.#prefix, above, entry);
  }

  get #rules() {
    return this.request.source.scan;
  }
}
