import { type AppEventBus, CollectionUpdatedEvent } from '../app/events';
import type { ScraperMedia } from '../backend/title-lookup';
import { inBackground } from '../base/in-background';
import { inTurn } from '../base/in-turn';
import { errorText } from '../base/mask-secrets';
import type { Scope } from '../base/scope';
import type { DatabaseRepository } from '../database/database-repository';
import { IncompleteScans } from '../database/scans/incomplete-scans';
import { EpisodeCacheHelper } from '../episodes/episode-cache-helper';
import { logcate } from '../host/log';
import type { VelmoraPlayer } from '../player/velmora-player';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { ItemStream } from './item-stream';
import { MisreadSongs } from './misread-songs';
import { MusicScan, type MusicScanServices, type RunningScan } from './music-scan';
import { nowAndThen } from './now-and-then';
import { ScanNews } from './scan-news';
import { ScanProgress } from './scan-progress';
import type { ScanRequest } from './scan-request';
import type { Saved, ScraperMediaHelper } from './scraper-media-helper';
import { SourceAway, SourceWalk } from './source-walk';

const BATCH = 20;

interface ScraperServices {
  readonly events: AppEventBus;
  readonly media: Pick<ScraperMediaHelper, 'scrapeMedia'>;
  readonly music: MusicScanServices['music'];
  readonly player: Pick<VelmoraPlayer, 'parseMusic'>;
  readonly repository: DatabaseRepository;
}

/**
 * Turns files and folders of any source into library rows. Each scan has a walk, which finds files,
 * and beside it a consumer, which has them recognised batch by batch. Scans may run side by side.
 */
export class ScraperService {
  readonly #running = new Map<ScanRequest, AbortController>();
  readonly #inTurn = inTurn();

  /** Scans end with the session. */
  constructor(
    private readonly services: ScraperServices,
    private readonly session: Scope,
  ) {
    session.add(() => this.stopScans(() => true));
  }

  /** Ends the scans of what is no longer wanted; their events tell so. */
  stopScans(isUnwanted: (request: ScanRequest) => boolean): void {
    for (const [request, control] of this.#running) if (isUnwanted(request)) control.abort();
  }

  isScanning(taskId: string): boolean {
    return [...this.#running.keys()].some((request) => request.taskId === taskId);
  }

  /** Ends with the scan and never fails; events tell how far it has come. */
  async startScraping(request: ScanRequest): Promise<void> {
    const control = new AbortController();
    const { taskId, connectionId } = request;
    this.#running.set(request, control);
    if (taskId) inBackground(IncompleteScans.begin(taskId, connectionId));
    const isComplete = await this.#run(request, control.signal);
    if (taskId && isComplete) inBackground(IncompleteScans.end(taskId));
    this.#running.delete(request);
  }

  /** In the background, at each start; it ends with the session. */
  readMisreadSongs(): Promise<void> {
    return this.#inTurn(async () => {
      const news = new ScanNews(this.services.events, 'music');
      try {
        await new MisreadSongs(this.services, news, this.session.signal).readAgain();
      } finally {
        news.end();
      }
    });
  }

  /** Answers whether nothing is left for another time. */
  async #run(request: ScanRequest, signal: AbortSignal): Promise<boolean> {
    const { log, name } = request.source.scan;
    const progress = new ScanProgress(this.services.events, request.contentType);
    try {
      progress.tell('collecting', 0, `开始${name}流式刮削...`);
      await this.#scan(request, progress, signal);
    } catch (error) {
      logcate((log.failedScan ?? `${name}流式刮削过程出错: `) + errorText(error));
      progress.failedCount++;
      progress.tellEnd();
      return false;
    }
    if (progress.isSourceAway || progress.lostFolders > 0) tellLost(request, progress);
    progress.tellEnd();
    if (request.collectionId !== null) this.services.events.fire(new CollectionUpdatedEvent());
    const { processedCount, successCount } = progress;
    const result = `共处理 ${processedCount} 个媒体文件，成功 ${successCount} 个`;
    progress.tell('completed', 1, `${name}刮削完成！${result}`);
    return progress.isComplete && !signal.aborted;
  }

  async #scan(chosen: ScanRequest, progress: ScanProgress, signal: AbortSignal): Promise<void> {
    const request = { ...chosen, hearNews: nowAndThen(chosen.hearNews ?? (async () => {})) };
    const stream = new ItemStream<ScraperMedia>();
    const news = new ScanNews(this.services.events, request.contentType);
    try {
      await Promise.all([
        this.#find(stream, request, progress, signal),
        request.contentType === 'music'
          ? new MusicScan(this.services, request, { progress, news, signal }).run(stream)
          : this.#recognise(stream, request, { progress, news, signal }),
      ]);
    } finally {
      news.end();
    }
  }

  /** When the walk breaks off, what it has found is still recognised. */
  async #find(
    stream: ItemStream<ScraperMedia>,
    request: ScanRequest,
    progress: ScanProgress,
    signal: AbortSignal,
  ) {
    const known: (readonly string[])[] = [];
    const walk = new SourceWalk(request, {
      library: this.services.repository,
      episodes: new EpisodeCacheHelper(this.services.repository),
      signal,
      found: (item) => stream.push(item),
      known: (paths) => known.push(paths),
      listed: (count) => progress.addScanned(count, request.source.scan.listedText),
      failed: () => progress.addLostFolder(),
    });
    try {
      await request.hearNews?.();
      signal.throwIfAborted();
      await walk.run();
    } catch (error) {
      if (signal.aborted) return;
      logcate(request.source.scan.log.failedWalk + errorText(error));
      if (error instanceof SourceAway) progress.noteSourceAway();
      else progress.addLostFolder();
    } finally {
      stream.close();
    }
    const { collectionId, contentType } = request;
    if (!collectionId || contentType !== 'music') return;
    // The user wants all songs of the folder in the playlist, not only those that are new.
    for (const paths of known) {
      if (!signal.aborted) await this.services.music.addToCollection(collectionId, paths);
    }
  }

  /**
   * Batches go through three steps side by side, each of which takes one at a time: the backend is
   * asked, its answer is stored, and it hears what is stored now.
   */
  async #recognise(stream: ItemStream<ScraperMedia>, request: ScanRequest, scan: RunningScan) {
    const { progress, news, signal } = scan;
    const { source, collectionId, hearNews } = request;
    const connectionId = source.hasConnections ? request.connectionId : null;
    const options = { collectionId, connectionId, hearNews, onStored: news.add, signal };
    let saving = Promise.resolve();
    let reporting = Promise.resolve();
    const keep = async (save: () => Promise<Saved>, size: number) => {
      const report = await saveBatch(save, size, progress);
      reporting = reporting.then(() => (signal.aborted ? undefined : report()));
    };
    for (;;) {
      const batch = await stream.take(BATCH);
      if (batch.length === 0 || signal.aborted) break;
      const save = await this.services.media.scrapeMedia(batch, source.type, options);
      await saving;
      if (signal.aborted) break;
      saving = keep(save, batch.length);
    }
    await saving;
    await reporting;
  }
}

/** The user would take what was found for all that there is. */
function tellLost({ source }: ScanRequest, { isSourceAway, lostFolders }: ScanProgress): void {
  const reason = isSourceAway ? '不再回答' : `有 ${lostFolders} 个文件夹没有读到`;
  dialogHost.showToast(`${source.title}${reason}，刷新时会继续整理`, 'warning');
}

/** A batch that fails does not hold up the next. */
async function saveBatch(
  save: () => Promise<Saved>,
  size: number,
  progress: ScanProgress,
): Promise<Saved['report']> {
  const isFull = size === BATCH;
  try {
    const { isStored, report } = await save();
    progress.addBatch(size, isStored);
    if (isFull && isStored) {
      progress.tell('scraping', progress.share, `刮削器 0 完成批次 (${size} 个文件)`);
    }
    return report;
  } catch (error) {
    progress.addBatch(size, false);
    logcate(`Stream scraper 0 ${isFull ? 'error' : 'final batch error'}: ${errorText(error)}`);
    return async () => {};
  }
}
