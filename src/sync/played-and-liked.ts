/*
 * Brings the user's video history, video favourites, music favourites and music history from the
 * backend into the local database, strictly one after the other. Removals from the histories are
 * applied first, then each list is read page by page into memory and written in one call. An
 * ordinary error ends the step it occurs in and is logged, while an abort of the signal ends the
 * whole sequence and reaches the caller.
 */
import { AppUserIdManager } from '../app/app-user-id-manager';
import { type AppEventBus, ScraperMediaUpdatedEvent } from '../app/events';
import { backendPages } from '../backend/backend-pages';
import { ALL_MUSIC, ALL_VIDEOS, HISTORY_LOG } from '../backend/database-mirror';
import type { UserOperateLog } from '../backend/scan-results';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import { ScraperMediaFavoriteEntity } from '../database/favourites/scraper-media-favorite-entity';
import { ScraperMusicFavoriteEntity } from '../database/favourites/scraper-music-favorite-entity';
import { ScraperMediaHistoryEntity } from '../database/history/scraper-media-history-entity';
import { ScraperMusicHistoryEntity } from '../database/history/scraper-music-history-entity';
import type { OwnRemovalsOfLog } from '../database/user/own-removals';
import { followRemovals } from './removal-log';

interface PlayedAndLikedServices {
  readonly backend: VelmoraApiService;
  readonly repository: DatabaseRepository;
  readonly events: Pick<AppEventBus, 'fire'>;
}

/**
 * The backend is asked for these operations alone. The names must match the ones compared in
 * #forget: one that is added here without a branch there would be read and passed over.
 */
const OPERATIONS = 'historyDelete,historyAllDelete,musicHistoryAllDelete';

/**
 * Takes over what the user has played and liked on his other devices. Each of the four lists is
 * fetched whole before anything changes here; one that fails does not hold up the others.
 */
export class PlayedAndLiked {
  constructor(
    private readonly services: PlayedAndLikedServices,
    /** Nobody waits any more. */
    private readonly signal: AbortSignal,
  ) {}

  async syncFavoriteAndHistory(): Promise<void> {
    console.log('开始同步收藏和历史记录数据...');
    await this.#orSay('同步历史记录数据失败: ', () => this.#syncHistory());
    await this.#orSay('同步收藏数据失败: ', () => this.#syncFavorites());
    // Taken before the music favourites are replaced, for the comparison after it. If that step
    // fails before it writes, both lists are equal and no event is fired.
    const before = await this.#likedSongs();
    await this.#orSay('sync music favorites failed: ', () => this.#syncMusicFavorites());
    // Pages of music read their hearts again with the library.
    if ((await this.#likedSongs()) !== before) {
      this.services.events.fire(new ScraperMediaUpdatedEvent('music'));
    }
    await this.#orSay('sync music history failed: ', () => this.#syncMusicHistory());
    console.log('收藏和历史记录同步完成');
  }

  async #likedSongs(): Promise<string> {
    const songs = await this.services.repository.getFavoriteMusic();
    // Paths in their order, as one string: a changed order counts as a change just as a new or
    // missing song does.
    return JSON.stringify(songs.map(({ path }) => path));
  }

  async #orSay(failure: string, work: () => Promise<void>): Promise<void> {
    this.signal.throwIfAborted();
    try {
      await work();
    } catch (error) {
      // Once the signal is aborted, whatever error arrived gives way to the abort and is thrown
      // on. Without this line it would be logged as a failed list.
      this.signal.throwIfAborted();
      console.log(failure + errorText(error));
    }
  }

  /** The pages before one that fails still count: nothing here is removed for them. */
  async #syncHistory(): Promise<void> {
    const { backend, repository } = this.services;
    console.log('先同步历史删除数据...');
    // Must come before the rows are saved: a cleared history that is applied afterwards would also
    // take away what was just fetched. If the removals cannot be read, this throws and no history
    // is fetched this time.
    await this.syncUserHistoryDelete();
    console.log('开始同步历史记录数据...');
    // Taken before the first request, since the user may play something here while the pages are
    // still coming in. The repository gets this moment together with the rows.
    const askedAt = Date.now();
    const rows: ScraperMediaHistoryEntity[] = [];
    let page = 1;
    try {
      for await (const records of backendPages(backend.getMediaHistoryPage)) {
        // The count moves on as soon as a page has arrived, so the catch below names the page that
        // was being fetched: after two good pages a failing request is logged as page 3.
        console.log(`获取到第 ${page++} 页历史记录数据，共 ${records.length} 条记录`);
        for (const { mediaPath, watchedAt, ...same } of records) {
          // A row without a time counts as played just now. The empty path merely satisfies the
          // type, as such a row is dropped in the next line.
          const played = { mediaPath: mediaPath ?? '', watchedAt: watchedAt ?? Date.now() };
          if (mediaPath) rows.push(ScraperMediaHistoryEntity.create({ ...same, ...played }));
        }
      }
    } catch (error) {
      console.log(`请求第 ${page} 页历史记录数据失败: ${errorText(error)}`);
    }
    // The catch above also swallows the error of an aborted request, so without this check the
    // rows gathered so far would be saved after the abort.
    this.signal.throwIfAborted();
    if (rows.length === 0) return console.log('没有历史记录数据需要同步');
    console.log(`开始批量处理历史记录数据，共 ${rows.length} 条记录`);
    await repository.saveScraperMediaHistoryList(rows, askedAt);
    console.log(`历史记录数据批量同步完成，总计处理: ${rows.length} 条记录`);
  }

  async #syncFavorites(): Promise<void> {
    const { backend, repository } = this.services;
    console.log('开始同步收藏数据...');
    const askedAt = Date.now();
    const rows: ScraperMediaFavoriteEntity[] = [];
    let page = 1;
    try {
      for await (const records of backendPages(backend.getMediaFavoritePage)) {
        console.log(`获取到第 ${page++} 页收藏数据，共 ${records.length} 条记录`);
        for (const { mediaPath, createdAt } of records) {
          const liked = { mediaPath: mediaPath ?? '', createdAt: createdAt ?? Date.now() };
          if (mediaPath !== null) rows.push(ScraperMediaFavoriteEntity.create(liked));
        }
      }
    } catch (error) {
      console.log(`请求第 ${page} 页收藏数据失败: ${errorText(error)}`);
      // Unlike the history, this list replaces the local one. Saving only the pages that did
      // arrive would drop the favourites on the others, so a single failing page leaves everything
      // as it is.
      return console.log('收藏数据拉取失败，保留本地收藏缓存');
    }
    this.signal.throwIfAborted();
    if (rows.length === 0) console.log('没有收藏数据需要同步');
    else console.log(`开始批量处理收藏数据，共 ${rows.length} 条记录`);
    // Called with an empty list as well: the user may have removed his last favourite on another
    // device, and returning early would keep it here.
    await repository.replaceSyncedFavorites(rows, askedAt);
    if (rows.length > 0) console.log(`收藏数据批量同步完成，总计处理: ${rows.length} 条记录`);
  }

  async #syncMusicFavorites(): Promise<void> {
    const { backend, repository } = this.services;
    const askedAt = Date.now();
    const rows: ScraperMusicFavoriteEntity[] = [];
    // No catch here: a failing page leaves the method before anything is replaced, and #orSay logs
    // it.
    for await (const records of backendPages(backend.getMusicFavoritePage)) {
      for (const { mediaPath, createdAt } of records) {
        if (!mediaPath) continue;
        const liked = { mediaPath, createdAt: createdAt ?? Date.now() };
        rows.push(ScraperMusicFavoriteEntity.create(liked));
      }
    }
    this.signal.throwIfAborted();
    await repository.replaceSyncedMusicFavorites(rows, askedAt);
  }

  /** The backend tells no times, but its order: the last one played comes first. */
  async #syncMusicHistory(): Promise<void> {
    const { backend, repository } = this.services;
    const askedAt = Date.now();
    const rows: ScraperMusicHistoryEntity[] = [];
    let page = 0;
    for await (const records of backendPages(backend.getMusicHistoryPage)) {
      const latest = Date.now() - ++page * 1000;
      for (const [place, { mediaPath, musicId }] of records.entries()) {
        if (!mediaPath) continue;
        const played = { mediaPath, musicId, watchedAt: latest - place };
        rows.push(ScraperMusicHistoryEntity.create(played));
      }
    }
    this.signal.throwIfAborted();
    // Reached only when every page has come, for the same reason as with the favourites: it
    // replaces the list.
    await repository.replaceSyncedMusicHistory(rows, askedAt);
  }

  /** Forgets what was taken out of the histories elsewhere. Fails when the backend cannot be asked. */
  async syncUserHistoryDelete(): Promise<void> {
    const log = {
      name: HISTORY_LOG,
      readsFirstPageOnly: true,
      readVersion: AppUserIdManager.getHistoryMaxVersion,
      keepVersion: AppUserIdManager.setHistoryMaxVersion,
      // The reader of the log supplies page and version; only the filter by operation is added
      // here.
      ask: (page: { page: number; pageSize: number; version: number }) =>
        this.services.backend.getUserOperateLogs({ ...page, operateType: OPERATIONS }),
      apply: (entry: UserOperateLog, own: OwnRemovalsOfLog) => this.#forget(entry, own),
    };
    await followRemovals(log, this.signal);
  }

  /**
   * What was removed on this device comes back in the log too. When take recognises such an entry,
   * nothing is deleted: a film removed here and then played again would otherwise lose its new
   * row. An entry to delete one film that names no path changes nothing.
   */
  async #forget({ operateType, pathList }: UserOperateLog, own: OwnRemovalsOfLog): Promise<void> {
    const { repository } = this.services;
    const [path] = pathList;
    if (operateType === 'historyDelete' && path !== undefined && !own.take(path)) {
      await repository.deleteScraperMediaHistory(path, false);
    } else if (operateType === 'historyAllDelete' && !own.take(ALL_VIDEOS)) {
      await repository.clearAllScraperMediaHistory(false);
    } else if (operateType === 'musicHistoryAllDelete' && !own.take(ALL_MUSIC)) {
      await repository.clearAllMusicHistory(false);
    }
  }
}
