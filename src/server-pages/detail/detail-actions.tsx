/*
 * Turns taps on the detail page into calls on `ServerDetailState` and reports the outcome as
 * toasts. The state does the loading and playing and keeps the choices; the actions add sheets,
 * boxes and messages around it. Choices travel as indexes into the state's lists, so an index
 * holds only as long as the list it was taken from. A sheet that is closed without a choice yields
 * undefined and changes nothing.
 */
import { observer } from 'mobx-react-lite';
import { errorText } from '../../base/mask-secrets';
import { logcate } from '../../host/log';
import type { EmbyItem } from '../../media-servers/emby-item';
import { askBehindBox } from '../../ui/dialogs/behind-box';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { showSheet } from '../../ui/dialogs/show-sheet';
import { EpisodeGrid } from '../../ui/title-page/episode-grid';
import { FolderSheet, PanelSheet } from '../../ui/title-page/title-sheets';
import { getVersionName } from './item-texts';
import type { ServerDetailState } from './server-detail-state';

/** What the buttons of the page do, with all that they say on the way. */
export class ServerDetailActions {
  /**
   * The methods below are arrow properties, so they keep their `this` when a component hands them
   * on as plain callbacks.
   */
  constructor(
    private readonly state: ServerDetailState,
    readonly close: () => void,
  ) {}

  readonly play = async (index?: number): Promise<void> => {
    try {
      // A refusal comes back as text, for instance while episodes are still loading; a real
      // failure is thrown and also goes to the log.
      const refusal = await this.state.play(index);
      if (refusal) dialogHost.showToast(refusal, 'warning');
    } catch (error) {
      const text = `播放失败: ${errorText(error)}`;
      logcate(text);
      dialogHost.showToast(text, 'warning');
    }
  };

  readonly playEpisode = (index: number): Promise<void> => {
    // Chosen before playing starts, so the page marks this episode even when playing is refused or
    // fails.
    this.state.seasons.chooseEpisode(index);
    return this.play(index);
  };

  readonly toggleFavorite = async (): Promise<void> => {
    // A second tap during a running request is dropped; otherwise two toggles could cross and
    // leave the heart unclear.
    if (this.state.isFavoriteLoading) return;
    try {
      await this.state.toggleFavorite();
      // Read after the await, so the toast names the new value and not the one before the tap.
      dialogHost.showToast(this.state.isFavorite ? '已收藏' : '已取消收藏');
    } catch (error) {
      dialogHost.showToast(`操作失败: ${errorText(error)}`, 'warning');
    }
  };

  readonly chooseMovieVersion = (index: number): void => {
    const version = this.state.movieVersions[index];
    if (!version) return;
    this.state.chosenMovieVersion = index;
    dialogHost.showToast(`已切换到: ${getVersionName(version, index)}`);
  };

  readonly chooseSeason = async (season: number): Promise<void> => {
    const { seasons } = this.state;
    // The chosen season is loaded again only if it has no episodes, which is what makes a tap on
    // it a retry after a failure.
    if (season === seasons.chosenSeason && seasons.episodes.length > 0) return;
    // A retry keeps the chosen version, while another season starts at its first: going from
    // season 1, version index 1, to season 2 asks for index 0.
    await seasons.choose(season, season === seasons.chosenSeason ? seasons.chosenVersion : 0);
    // `choose` leaves its error in `failure` instead of throwing, so it has to be looked up here.
    if (seasons.failure) dialogHost.showToast('切换失败', 'warning');
  };

  readonly showSeasonVersions = async (season: number): Promise<void> => {
    const { seasons } = this.state;
    const versions = seasons.seasons.get(season) ?? [];
    // An empty path counts as none, hence `||`: index 1 without a path reads "版本2".
    const nameOf = (index: number) => versions[index]?.Path || `版本${index + 1}`;
    const chosen = await showSheet<number>((close) => (
      <FolderSheet
        title={`选择第${season}季版本`}
        choices={versions.map((version, index) => ({
          key: `${index}`,
          name: nameOf(index),
          isChosen: version === seasons.version,
          onTap: () => close(index),
        }))}
      />
    ));
    // Compared with undefined because index 0, the first version, is a valid choice but falsy.
    if (chosen === undefined) return;
    // Whoever leaves the box sees on the page how it goes on.
    const choose = () => seasons.choose(season, chosen);
    const isThere = await askBehindBox('正在切换版本...', choose);
    // Null means that the box was left before the answer came; no toast then, as the page itself
    // shows the rest.
    if (isThere === null) return;
    if (isThere) dialogHost.showToast(`已切换到: ${nameOf(chosen)}`);
    else if (seasons.failure) dialogHost.showToast('切换失败', 'warning');
  };

  readonly showEpisodeVersions = async (episode: EmbyItem, index: number): Promise<void> => {
    // Maps an episode's id to the index of its chosen file. An episode without an entry uses index
    // 0, which is also what the sheet marks.
    const { chosenSources } = this.state.seasons;
    const id = episode.Id ?? '';
    const sources = episode.MediaSources ?? [];
    const chosen = await showSheet<number>((close) => (
      <FolderSheet
        title={`第${episode.IndexNumber ?? index + 1}集 - 选择版本`}
        choices={sources.map((source, version) => ({
          key: `${version}`,
          name: getVersionName(source, version),
          isChosen: version === (chosenSources.get(id) ?? 0),
          onTap: () => close(version),
        }))}
      />
    ));
    if (chosen === undefined) return;
    chosenSources.set(id, chosen);
    dialogHost.showToast(`已切换到: ${getVersionName(sources[chosen], chosen)}`);
  };

  /** Chooses what the play button plays. */
  readonly showEpisodes = async (): Promise<void> => {
    const chosen = await showSheet<number>((close) => (
      <AllEpisodes state={this.state} onTap={close} />
    ));
    // Only moves the choice; nothing starts playing until the play button is tapped.
    if (chosen !== undefined) this.state.seasons.chooseEpisode(chosen);
  };
}

interface AllEpisodesProps {
  state: ServerDetailState;
  onTap: (index: number) => void;
}

/**
 * An observer of its own, since the sheet is drawn outside the page and must follow the episodes
 * itself. A label shows the episode's number, or its place when it has none: 7 gives "07", a
 * numberless first one "01", and 120 stays as it is. What `onTap` receives is the place in the
 * list, not that number.
 */
const AllEpisodes = observer(({ state, onTap }: AllEpisodesProps) => (
  <PanelSheet title="选集">
    <EpisodeGrid
      shape="square"
      labels={state.seasons.episodes.map(({ IndexNumber }, index) =>
        `${IndexNumber ?? index + 1}`.padStart(2, '0'),
      )}
      chosenIndex={state.seasons.chosenEpisode}
      onTap={onTap}
    />
  </PanelSheet>
));
