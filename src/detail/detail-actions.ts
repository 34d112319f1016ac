/*
 * Carries out what the buttons of the detail page ask for and reports the outcome, mostly as
 * toasts. The state object does the work on the title itself, while the injected services toggle
 * the favourite and delete the rows. Playing and downloading share one convention: a refusal is a
 * text to show, and an empty result means go ahead. The menu only yields a key, which leads to
 * editing, downloading or a confirmation before removal.
 */
import { appRouter } from '../app/navigator';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import { logcate } from '../host/log';
import type { FavoriteCubit } from '../library/favourites/favorite-cubit';
import { EditMediaRoute, MediaDownloadRoute } from '../routes/routes';
import { NO_DOWNLOADS } from '../sources/accounts/source-kind';
import { sourceKind } from '../sources/accounts/source-kinds';
import { behindBox } from '../ui/dialogs/behind-box';
import { showCommonDialog } from '../ui/dialogs/common-dialog';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { isSeries } from './detail-texts';
import type { EpisodeActions } from './episodes/episode-actions';
import { getMovieVersionName } from './file/version-names';
import type { MediaDetailState } from './media-detail-state';
import { getActionOptions, showMoreActionPopup } from './more-menu';

interface ActionServices {
  repository: Pick<DatabaseRepository, 'removeTitle'>;
  favorites: Pick<FavoriteCubit, 'toggleFavorite' | 'clearMessage'>;
}

/** What the parts of the page are drawn from. */
export interface DetailPage {
  readonly state: MediaDetailState;
  readonly actions: DetailActions;
  readonly episodeActions: EpisodeActions;
  readonly favorites: FavoriteCubit;
}

/** What the buttons of the page do, with all that they say on the way. */
export class DetailActions {
  constructor(
    private readonly state: MediaDetailState,
    private readonly services: ActionServices,
    readonly close: () => void,
  ) {}

  async play(): Promise<void> {
    const refusal = await this.state.play();
    if (refusal) dialogHost.showToast(refusal, 'warning');
  }

  async toggleFavorite(): Promise<void> {
    const { favorites } = this.services;
    const said = await favorites.toggleFavorite(this.state.media.path);
    // Success is told from failure by the text alone: only this exact wording gives a warning, so
    // the string must stay identical to the one toggleFavorite returns.
    dialogHost.showToast(said, said === '收藏失败' ? 'warning' : 'success');
    favorites.clearMessage();
  }

  async chooseVersion(index: number): Promise<void> {
    const versions = this.state.movieVersionList;
    const version = versions[index];
    // An index outside the list gives undefined, and then nothing is shown or switched.
    if (!version) return;
    dialogHost.showToast(`已切换到: ${getMovieVersionName(version, versions)}`);
    await this.state.onMovieVersionSelected(version);
  }

  async openMenu(): Promise<void> {
    const key = await showMoreActionPopup(getActionOptions(), { left: 203, top: 80 });
    // At most one of these comparisons can match, and a key that matches none of them does
    // nothing.
    if (key === 'edit_item') await this.#edit();
    if (key === 'download_item') this.openDownloadPage();
    if (key === 'remove_item') this.#askToRemove();
  }

  async #edit(): Promise<void> {
    const corrected = await appRouter.push(EditMediaRoute({ mediaEntity: this.state.media }));
    // Without a corrected row from the edit page the state stays as it was.
    if (corrected) await this.state.showCorrected(corrected);
  }

  openDownloadPage(): void {
    const { media, episodes } = this.state;
    const refusal = refuseDownload(media, episodes.availableEpisodes.length);
    if (refusal) {
      dialogHost.showToast(refusal, 'warning');
      return;
    }
    // For a series the row of the current season is what gets downloaded; the opened row stands in
    // while there is none.
    const chosen = episodes.currentSeasonMedia ?? media;
    // The episode list is copied, so later changes to the array of the state do not reach the
    // download page. The season number falls back from the chosen row to the opened one and then
    // to 1.
    void appRouter.push(
      isSeries(media)
        ? MediaDownloadRoute({
            media: chosen,
            episodes: [...episodes.availableEpisodes],
            seasonNumber: chosen.season ?? media.season ?? 1,
          })
        : MediaDownloadRoute({ media, episodes: [] }),
    );
  }

  #askToRemove(): void {
    showCommonDialog(
      '确认要删除本条视频吗？（将删除所有相关季度和版本）',
      () => void this.remove(),
      '提示',
    );
  }

  /** Never fails: whatever goes wrong is said. */
  async remove(): Promise<void> {
    try {
      const { count, left } = await behindBox('正在删除...', () =>
        this.services.repository.removeTitle(this.state.media),
      );
      // The page closes only once removeTitle has returned. If it throws, the page stays open and
      // the catch below shows the error.
      this.close();
      const done = `已删除 ${count} 条相关视频记录`;
      if (left === 0) dialogHost.showToast(done);
      else dialogHost.showToast(`${done}，另有 ${left} 条删除失败`, 'warning');
    } catch (error) {
      logcate(`remove: ${errorText(error)}`);
      dialogHost.showToast(`删除失败: ${errorText(error)}`, 'warning');
    }
  }
}

type Source = Parameters<typeof isSeries>[0];

/** Why the title cannot be downloaded; null when it can. */
function refuseDownload(media: Source, episodeCount: number): string | null {
  // The source is judged before the episodes, because waiting for episodes cannot help where the
  // source refuses downloads. An unknown source is refused too. A film passes with an episode
  // count of 0; a series does not.
  const kind = sourceKind(media.scraperType);
  if (!kind) return NO_DOWNLOADS;
  if (kind.noDownloads) return kind.noDownloads;
  return isSeries(media) && episodeCount === 0 ? '正在加载剧集，请稍后再试' : null;
}
