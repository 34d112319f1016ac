/*
 * Draws the season tabs of a series and the row of episodes below them. Both read `state.seasons`,
 * where a season's number leads to its versions and one season and version are chosen at a time.
 * Taps go to the actions, which change that state, and the observers redraw from it. Depending on
 * what has arrived, the lower part shows cards, a loading note, an empty note or a retry.
 */
import { observer } from 'mobx-react-lite';
import { inBackground } from '../../base/in-background';
import type { EmbyItem } from '../../media-servers/emby-item';
import { PictureCards } from '../../ui/title-page/picture-cards';
import { SeasonTabs } from '../../ui/title-page/season-tabs';
import { CountButton, SectionNotice } from '../../ui/title-page/section-notes';
import { TitleSection } from '../../ui/title-page/title-page';
import { watchedShare } from '../server-items';
import type { ServerDetailActions } from './detail-actions';
import { formatRuntimeHHSS, getSeasonName, isWatched } from './item-texts';
import type { ServerDetailState } from './server-detail-state';

export interface PartProps {
  state: ServerDetailState;
  actions: ServerDetailActions;
}

/** The seasons of a series, and the episodes of the chosen one. */
export const Series = observer(({ state, actions }: PartProps) => {
  const { seasons, chosenSeason, failure } = state.seasons;
  // Stays hidden while the seasons are still on their way. A failure lets it through even without
  // seasons, because the retry notice sits in `Episodes`.
  if (state.item?.Type !== 'Series' || (seasons.size === 0 && !failure)) return null;
  const tabs = [...seasons].map(([number, versions]) => ({
    key: number,
    name: getSeasonName(versions[0]!, number),
    isChosen: number === chosenSeason,
    onTap: () => inBackground(actions.chooseSeason(number)),
    onArrow:
      versions.length > 1 ? () => inBackground(actions.showSeasonVersions(number)) : undefined,
  }));
  return (
    <>
      {tabs.length > 0 && <SeasonTabs tabs={tabs} />}
      <Episodes state={state} actions={actions} />
    </>
  );
});

const Episodes = observer(({ state, actions }: PartProps) => {
  const { episodes, isLoading, failure, chosenSeason, version } = state.seasons;
  // Existing episodes come before loading and failure, so the notices below appear only for an
  // empty list.
  if (episodes.length > 0) {
    const showAll = () => inBackground(actions.showEpisodes());
    const count = <CountButton count={`共${episodes.length}集`} onTap={showAll} />;
    // The version's id as key makes React build the row anew when another version is chosen, so
    // nothing it held carries over from the old one.
    return (
      <TitleSection title="选集" aside={count}>
        <EpisodeCards key={version?.Id} state={state} actions={actions} />
      </TitleSection>
    );
  }
  // No chosen season means that the list of seasons itself failed, so that is loaded. Otherwise
  // the season is chosen again, which `chooseSeason` allows because the episodes are empty here.
  const retry = () =>
    inBackground(chosenSeason === null ? state.seasons.load() : actions.chooseSeason(chosenSeason));
  return (
    <TitleSection title="选集">
      {failure ? (
        <SectionNotice onTap={retry}>剧集加载失败，点击重试</SectionNotice>
      ) : (
        <SectionNotice>{isLoading ? '正在加载剧集信息...' : '这一季没有剧集'}</SectionNotice>
      )}
    </TitleSection>
  );
});

const EpisodeCards = observer(({ state, actions }: PartProps) => {
  const { episodes, chosenEpisode } = state.seasons;
  // The index is the place in `episodes`, the same count that `chosenEpisode` and the actions use.
  const card = (episode: EmbyItem, index: number) => {
    const share = watchedShare(episode);
    // Decides between two notes: a watched episode gets the mark and no length, others show their
    // length.
    const isSeen = isWatched(share, episode);
    const hasVersions = (episode.MediaSources?.length ?? 0) > 1;
    const picture = state.pictureOf(episode);
    // Without a picture of its own an episode borrows the poster. A share of 0 is passed as
    // undefined, so no empty bar is drawn.
    return {
      name: episode.Name ?? '',
      line: episode.Overview ?? '',
      picture: picture.url ? picture : state.poster,
      note: isSeen ? undefined : formatRuntimeHHSS(episode.RunTimeTicks),
      isWatched: isSeen,
      progress: share > 0 ? share : undefined,
      onTap: () => inBackground(actions.playEpisode(index)),
      onArrow: hasVersions
        ? () => inBackground(actions.showEpisodeVersions(episode, index))
        : undefined,
    };
  };
  return (
    <PictureCards
      items={episodes}
      card={card}
      defaultAsset="assets/images/ep_image.png"
      shownIndex={chosenEpisode}
      hasLines
    />
  );
});
