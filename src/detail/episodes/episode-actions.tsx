/*
 * Handles taps on the seasons and episodes of the detail page, including the two sheets that open
 * from it. A sheet resolves with what was tapped, and that value goes through the same play or
 * chooseVersion method as a direct call. The state does the actual switching and playing; this
 * code adds the progress box, the toasts and the log.
 */
import { observer } from 'mobx-react-lite';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { logcatd } from '../../host/log';
import { askBehindBox } from '../../ui/dialogs/behind-box';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { showSheet } from '../../ui/dialogs/show-sheet';
import { EpisodeGrid } from '../../ui/title-page/episode-grid';
import { USUAL_COLOR } from '../../ui/title-page/title-page';
import { FolderSheet, TitleSheet } from '../../ui/title-page/title-sheets';
import type { MediaDetailState } from '../media-detail-state';
import { getEpisodeLabel } from './episode-texts';

/** What the season and episode parts of the page do, with all that they say on the way. */
export class EpisodeActions {
  constructor(private readonly state: MediaDetailState) {}

  /**
   * The handlers are arrow functions held in fields, so they keep their `this` when passed on as
   * bare callbacks.
   */
  readonly play = async (index: number): Promise<void> => {
    const refusal = await this.state.playEpisode(index);
    if (refusal) dialogHost.showToast(refusal, 'warning');
  };

  readonly chooseSeason = (season: number): void => {
    const { episodes } = this.state;
    // Tapping the current season is ignored only while it has episodes. With an empty list the tap
    // goes through, so a load that found nothing can be repeated.
    if (season === episodes.chosenSeason && episodes.availableEpisodes.length > 0) return;
    inBackground(episodes.chooseSeason(season));
  };

  readonly showEpisodes = async (): Promise<void> => {
    const chosen = await showSheet<number>((close) => (
      <AllEpisodes state={this.state} onTap={close} />
    ));
    // Compared with undefined because index 0, the first episode, is a valid choice and would fail
    // a truth test.
    if (chosen !== undefined) await this.play(chosen);
  };

  readonly showVersions = async (season: number): Promise<void> => {
    const { episodes } = this.state;
    // Versions are told apart by path, which serves as key, label and mark of the chosen one. A
    // season that is not in the map gives an empty sheet.
    const chosen = await showSheet<ScraperMediaEntity>((close) => (
      <FolderSheet
        title={`选择第${season}季版本`}
        choices={(episodes.seasons.get(season) ?? []).map((version) => ({
          key: version.path,
          name: version.path,
          isChosen: version.path === episodes.versionOf(season)?.path,
          onTap: () => close(version),
        }))}
      />
    ));
    if (chosen) await this.chooseVersion(season, chosen);
  };

  async chooseVersion(season: number, version: ScraperMediaEntity): Promise<void> {
    try {
      const choose = () => this.state.episodes.chooseVersion(season, version);
      // A null answer ends the switch without any toast; only a thrown error is reported as a
      // failure.
      if ((await askBehindBox('正在切换版本...', choose)) === null) return;
      dialogHost.showToast(`已切换到: ${version.path}`);
    } catch (error) {
      logcatd(`chooseVersion: ${errorText(error)}`);
      dialogHost.showToast('切换失败', 'warning');
    }
  }
}

interface AllEpisodesProps {
  state: MediaDetailState;
  onTap: (index: number) => void;
}

/**
 * As an observer, the open sheet redraws when the episodes, the selected index or the colour
 * change in the state.
 */
const AllEpisodes = observer(({ state, onTap }: AllEpisodesProps) => (
  <TitleSheet title="全部剧集" color={state.dominantColor ?? USUAL_COLOR}>
    <EpisodeGrid
      shape="wide"
      labels={state.episodes.availableEpisodes.map(getEpisodeLabel)}
      chosenIndex={state.episodes.selectedEpisodeIndex}
      onTap={onTap}
    />
  </TitleSheet>
));
