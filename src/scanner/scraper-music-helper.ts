import { isSuccess } from '../backend/envelope';
import { musicCollectionRelateMediaVo } from '../backend/music-collections';
import type {
  ScraperMusicItem,
  ScraperMusicRequest,
  ScraperMusicVo,
} from '../backend/music-results';
import { scraperMusicVo } from '../backend/music-results';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { isCancelled } from '../base/http/http-client';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import { RemovedFiles } from '../database/library/removed-files';
import { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { accountIdOf } from '../database/user/user-reports';
import { logcatd, logcate } from '../host/log';
import { dialogHost } from '../ui/dialogs/dialog-host';

interface MusicPlace {
  scraperType: string;
  connectionId: string | null;
}

interface MusicScrapeOptions extends MusicPlace {
  /** Hears that rows were stored. */
  onStored: () => void;
  /** Aborted when the source was removed: then nothing of it is stored any more. */
  signal?: AbortSignal;
  /** What is stored of a song that the library has already; null for nothing. */
  merge?: (found: ScraperMusicEntity) => Promise<ScraperMusicEntity | null>;
  /** Nobody has asked for it: what goes wrong is only written down. */
  isSilent?: boolean;
}

/** Has the backend recognise songs by their tags, and stores what it says. */
export class ScraperMusicHelper {
  constructor(
    private readonly api: Pick<
      VelmoraApiService,
      'scraperMusic' | 'reportScraperMusicResults' | 'addMusicToCollection'
    >,
    private readonly repository: Pick<DatabaseRepository, 'insertScraperMusicList'>,
  ) {}

  /**
   * Fails only when not even the songs' own tags can be stored. Answers whether the backend has said
   * what they are: otherwise they keep no length, so that a later scan asks again.
   */
  async scrapeAndSaveMusic(
    requests: readonly ScraperMusicRequest[],
    options: MusicScrapeOptions,
  ): Promise<boolean> {
    logcatd(`开始刮削音乐信息...${requests.length}`);
    const found = await this.#identify(requests, options);
    // Songs of one batch keep their order in the library.
    const { scraperType, connectionId } = options;
    const place = { scraperType, connectionId, createdAt: Date.now() };
    const durations = new Map(requests.map(({ path, duration }) => [path, duration]));
    const rows = found
      ? found.map((item) => toRow(item, place, durations.get(item.path) ?? null))
      : requests.map((request) => ({ ...toRow(request, place, null), duration: null }));
    let stored: readonly ScraperMusicEntity[];
    try {
      stored = await this.#save(rows, options);
    } catch (error) {
      if (!found) throw error;
      showFailure(error, options);
      const own = requests.map((request) => toRow(request, place, null));
      await this.#save(own, options);
      return true;
    }
    logcatd(`[music scrape] saved ${found ? 'recognized' : 'fallback'} entities=${stored.length}`);
    const known = stored.filter(({ musicId }) => musicId !== null && musicId >= 1);
    if (known.length > 0 && !options.signal?.aborted) await this.report(known, options);
    return found !== null;
  }

  /** Whatever goes wrong here is nothing that would end a scan. */
  async addToCollection(collectionId: number, paths: readonly string[]): Promise<void> {
    const songs = Array.from(new Set(paths), (path) =>
      musicCollectionRelateMediaVo({ collectionId, path }),
    );
    try {
      const { data } = await this.api.addMusicToCollection({ collectionId }, songs);
      if (!isSuccess(data)) logcatd(`[music scrape] addMusicToCollection failed: ${data.msg}`);
    } catch (error) {
      logcatd(`[music scrape] addMusicToCollection exception: ${errorText(error)}`);
    }
  }

  /** Null when there is no answer; the user hears why. */
  async #identify(
    requests: readonly ScraperMusicRequest[],
    options: MusicScrapeOptions,
  ): Promise<readonly ScraperMusicItem[] | null> {
    try {
      const { data: answer } = await this.api.scraperMusic(requests);
      if (answer.code === 0 && answer.data) return answer.data;
      showFailure(answer.msg ?? '', options);
    } catch (error) {
      // What ends with the user's session is no failure.
      if (!isCancelled(error)) showFailure(error, options);
    }
    return null;
  }

  /** Answers what was stored: the user may have removed a song while the backend was asked. */
  async #save(
    rows: readonly ScraperMusicEntity[],
    { signal, onStored, merge = async (row) => row }: MusicScrapeOptions,
  ): Promise<readonly ScraperMusicEntity[]> {
    const isRemoved = await RemovedFiles.reader('music');
    const merged = await Promise.all(rows.filter(({ path }) => !isRemoved(path)).map(merge));
    if (signal?.aborted) return [];
    const wanted = merged.filter((row) => row !== null);
    await this.repository.insertScraperMusicList(wanted);
    onStored();
    return wanted;
  }

  /** Tells the account's server what songs of one source are; answers whether it has taken it. */
  async report(rows: readonly ScraperMusicEntity[], place: MusicPlace): Promise<boolean> {
    const { scraperType } = place;
    try {
      const appUserId = await accountIdOf(place);
      if (!appUserId) {
        logcatd('音乐上报失败: 无法获取appUserId');
        return false;
      }
      const connectionId = place.connectionId || appUserId;
      const records: ScraperMusicVo[] = rows.map((row) => scraperMusicVo({ ...row, connectionId }));
      const { data } = await this.api.reportScraperMusicResults(
        { scraperType, appUserId },
        records,
      );
      logcatd(`音乐上报结果: ${data.success} ${data.msg}`);
      return isSuccess(data);
    } catch (error) {
      logcate(`音乐上报失败: ${errorText(error)}`);
      return false;
    }
  }
}

type Tagged = ScraperMusicRequest & Partial<Pick<ScraperMusicItem, 'musicResult'>>;

/** What the backend knows of a song comes before its own tags. */
function toRow(
  song: Tagged,
  place: MusicPlace & { createdAt: number },
  duration: number | null,
): ScraperMusicEntity {
  const { musicResult: found, path, thirdPartId } = song;
  return ScraperMusicEntity.create({
    path: path ?? '',
    musicId: found?.id ?? null,
    title: found?.title ?? song.title,
    artist: found?.artist ?? song.artist,
    album: found?.album ?? song.album,
    duration: song.duration ?? duration ?? 0,
    artistCover: found?.artistCover ?? null,
    albumCover: found?.albumCover ?? null,
    thirdPartId,
    ...place,
  });
}

function showFailure(reason: unknown, { isSilent }: MusicScrapeOptions): void {
  const text = typeof reason === 'string' ? reason : errorText(reason);
  if (!isSilent) dialogHost.showToast(`音乐整理失败: ${text}`, 'warning');
  logcate(`音乐刮削失败: ${text}`);
}
