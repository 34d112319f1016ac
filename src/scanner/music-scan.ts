import { type ScraperMusicRequest, scraperMusicRequest } from '../backend/music-results';
import type { ScraperMedia } from '../backend/title-lookup';
import { errorText } from '../base/mask-secrets';
import { rest } from '../base/rest';
import type { DatabaseRepository } from '../database/database-repository';
import { RemovedFiles } from '../database/library/removed-files';
import { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { logcatd, logcate } from '../host/log';
import type { VelmoraPlayer } from '../player/velmora-player';
import { isThere } from '../sources/source-presence';
import { ItemStream } from './item-stream';
import type { ScanNews } from './scan-news';
import type { ScanProgress } from './scan-progress';
import type { ScanRequest } from './scan-request';
import type { ScraperMusicHelper } from './scraper-music-helper';

const BATCH = 10;
/** Between two songs the host's probe rests, in milliseconds. */
const REST = 500;

export interface RunningScan {
  readonly progress: ScanProgress;
  readonly news: ScanNews;
  readonly signal: AbortSignal;
}

export interface MusicScanServices {
  readonly repository: Pick<DatabaseRepository, 'insertNewMusic' | 'getScraperMusicByPath'>;
  readonly music: Pick<ScraperMusicHelper, 'scrapeAndSaveMusic' | 'addToCollection'>;
  readonly player: Pick<VelmoraPlayer, 'parseMusic'>;
}

/** Puts songs into the library as soon as they are found, and gives them their tags by and by. */
export class MusicScan {
  readonly #place: { scraperType: string; connectionId: string | null };
  /** The source has stopped answering: the other songs stay unread, for the next scan. */
  #isAway = false;

  constructor(
    private readonly services: MusicScanServices,
    private readonly request: ScanRequest,
    private readonly scan: RunningScan,
  ) {
    const { source, connectionId } = request;
    this.#place = {
      scraperType: source.type,
      connectionId: source.hasConnections ? connectionId : null,
    };
  }

  async run(found: ItemStream<ScraperMedia>): Promise<void> {
    const untagged = new ItemStream<ScraperMedia>();
    await Promise.all([this.#keepNames(found, untagged), this.#readTags(untagged)]);
  }

  /** A song is called like its file until its tags are read. */
  async #keepNames(found: ItemStream<ScraperMedia>, untagged: ItemStream<ScraperMedia>) {
    const { signal, news } = this.scan;
    try {
      for (;;) {
        const all = await found.takeAll();
        if (all.length === 0) break;
        // The library may have been emptied since the scan began, or the source removed.
        const isRemoved = await RemovedFiles.reader('music');
        if (signal.aborted) break;
        const items = all.filter(({ path }) => !isRemoved(path ?? ''));
        const createdAt = Date.now();
        const rows = items.filter(isMusicFile).map(({ path, thirdPartId }) =>
          ScraperMusicEntity.create({
            path: path ?? '',
            title: nameOf(path) || null,
            thirdPartId,
            createdAt,
            ...this.#place,
          }),
        );
        await this.services.repository.insertNewMusic(rows);
        news.add();
        for (const item of items) untagged.push(item);
      }
    } finally {
      untagged.close();
    }
  }

  async #readTags(untagged: ItemStream<ScraperMedia>): Promise<void> {
    const { progress, signal } = this.scan;
    for (;;) {
      const batch = await untagged.take(BATCH);
      if (batch.length === 0 || signal.aborted) break;
      const isDone = await this.#takeBatch(batch).catch((error) => {
        logcate(`[music scrape] _processMusicBatch[0] failed: ${errorText(error)}`);
        return false;
      });
      progress.addBatch(batch.length, isDone);
      if (isDone && batch.length === BATCH) {
        const message = `音乐刮削器0 完成批次 (${BATCH} 个文件)`;
        progress.tell('scraping', progress.share, message);
      }
    }
  }

  async #takeBatch(batch: readonly ScraperMedia[]): Promise<boolean> {
    const { signal } = this.scan;
    logcatd(`[music scrape] process batch size=${batch.length}`);
    const requests: ScraperMusicRequest[] = [];
    for (const item of batch) {
      if (signal.aborted) return false;
      if (!isMusicFile(item)) {
        logcatd(`[music scrape] skip non-audio path in request: ${item.path}`);
        continue;
      }
      const request = this.#isAway ? null : await this.#tagsOf(item);
      if (request) requests.push(request);
    }
    if (requests.length > 0) await this.#recognise(requests);
    // The unread ones, too: the scan that reads them knows of no playlist.
    const { collectionId } = this.request;
    const paths = batch.filter(isMusicFile).flatMap(({ path }) => path || []);
    if (collectionId && paths.length > 0) {
      await this.services.music.addToCollection(collectionId, paths);
    }
    return !this.#isAway;
  }

  async #recognise(requests: readonly ScraperMusicRequest[]): Promise<void> {
    const { signal, news } = this.scan;
    const merge = (found: ScraperMusicEntity) => this.#keepCorrection(found, requests);
    const options = { ...this.#place, onStored: news.add, signal, merge };
    const isAnswered = await this.services.music.scrapeAndSaveMusic(requests, options);
    if (!isAnswered) this.scan.progress.isComplete = false;
  }

  /**
   * Until its tags are read, a song of a large scan is in the library for long, and the user may have
   * corrected it. He has then named an artist, and not what the tags say.
   */
  async #keepCorrection(
    found: ScraperMusicEntity,
    requests: readonly ScraperMusicRequest[],
  ): Promise<ScraperMusicEntity> {
    const song = await this.services.repository.getScraperMusicByPath(found.path);
    const tags = requests.find(({ path }) => path === found.path);
    if (!song?.artist || (song.title === tags?.title && song.artist === tags?.artist)) return found;
    const { title, artist } = song;
    return { ...found, title, artist, albumCover: song.albumCover ?? found.albumCover };
  }

  /** Null when the source has gone away. */
  async #tagsOf({ path, thirdPartId }: ScraperMedia): Promise<ScraperMusicRequest | null> {
    const song = ScraperMusicEntity.create({ path: path ?? '', thirdPartId, ...this.#place });
    const { signal } = this.scan;
    const tags = await this.services.player.parseMusic(song, { purpose: 'scan', signal });
    // The probe says the same of a damaged file and of one that it could not get at.
    const { source, connectionId } = this.request;
    if (!tags && !signal.aborted && !(await isThere(source, connectionId))) {
      this.#isAway = true;
      this.scan.progress.noteSourceAway();
      return null;
    }
    await rest(REST, signal);
    return musicRequest(song, tags);
  }
}

/** A song as the backend is asked about it; without a title it is called like its file. */
export function musicRequest(
  { path, thirdPartId }: Pick<ScraperMusicEntity, 'path' | 'thirdPartId'>,
  tags: Partial<Pick<ScraperMusicEntity, 'title' | 'artist' | 'album' | 'duration'>> | null,
): ScraperMusicRequest {
  const { title, artist, album, duration } = tags ?? {};
  const name = title?.trim() ? title : nameOf(path);
  return scraperMusicRequest({ path, thirdPartId, title: name, artist, album, duration });
}

/** The last part of a path, without what a server may have put behind it. */
function lastPart(path: string | null): string {
  return (path ?? '')
    .replace(/\?.*$/s, '')
    .trim()
    .replace(/^.*[/\\]/s, '');
}

function isMusicFile({ path }: Pick<ScraperMedia, 'path'>): boolean {
  return !['', '.', '..'].includes(lastPart(path));
}

function nameOf(path: string | null): string {
  return lastPart(path)
    .replace(/(.)\.[^.]*$/s, '$1')
    .trim();
}
