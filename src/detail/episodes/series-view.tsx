/*
 * Draws the season tabs and the episode cards of a series from page.state.episodes. Taps go to
 * page.episodeActions, which change that state, and the observer components then draw themselves
 * again; nothing is stored here. Episodes shows either the cards or a notice that tells loading,
 * nothing found and failure apart. getEpisodeCount words the count beside the heading from the
 * same state.
 */
import { observer } from 'mobx-react-lite';
import type { Episode } from '../../backend/episodes';
import { formatDuration } from '../../base/duration-text';
import { inBackground } from '../../base/in-background';
import { tmdbImageUrl } from '../../ui/pictures/picture-services';
import { PictureCards } from '../../ui/title-page/picture-cards';
import { SeasonTabs } from '../../ui/title-page/season-tabs';
import { CountButton, SectionNotice } from '../../ui/title-page/section-notes';
import { TitleSection } from '../../ui/title-page/title-page';
import type { DetailPage } from '../detail-actions';
import { getEpisodeCountStr } from '../detail-texts';
import { getEpisodeName } from './episode-texts';
import { getSeasonName } from './seasons';

interface PartProps {
  page: DetailPage;
}

/** The seasons of a series, and the episodes of the chosen one. */
export const Series = observer(({ page }: PartProps) => {
  // The map is empty before the series has opened and after clear, so the whole section stays away
  // until then.
  if (page.state.episodes.seasons.size === 0) return null;
  return (
    <>
      <Seasons page={page} />
      <Episodes page={page} />
    </>
  );
});

const Seasons = observer(({ page: { state, episodeActions } }: PartProps) => {
  const { seasons, chosenSeason } = state.episodes;
  // The first version names the tab, whichever one is chosen, so each season needs at least one
  // row. The arrow is there only when there is another version to pick.
  const tabs = [...seasons].map(([season, versions]) => ({
    key: season,
    name: getSeasonName(versions[0]!),
    isChosen: season === chosenSeason,
    onTap: () => episodeActions.chooseSeason(season),
    onArrow:
      versions.length > 1 ? () => inBackground(episodeActions.showVersions(season)) : undefined,
  }));
  return <SeasonTabs tabs={tabs} />;
});

const Episodes = observer(({ page }: PartProps) => {
  const { state, episodeActions } = page;
  const { availableEpisodes } = state.episodes;
  const showAll = () => inBackground(episodeActions.showEpisodes());
  const count = (
    <CountButton
      count={getEpisodeCount(state)}
      onTap={availableEpisodes.length > 0 ? showAll : undefined}
    />
  );
  return (
    <TitleSection title="选集" aside={count}>
      {availableEpisodes.length > 0 ? <EpisodeCards page={page} /> : <NoEpisodes page={page} />}
    </TitleSection>
  );
});

const EpisodeCards = observer(({ page: { state, episodeActions } }: PartProps) => {
  const { availableEpisodes, watchedIndex, chosenSeason } = state.episodes;
  const { watchDuration, totalDuration } = state.history?.history ?? {};
  // A missing or zero total gives 0 instead of a division by zero; 600 watched of 2400 gives 0.25.
  // Only the card at watchedIndex gets this value.
  const progress = totalDuration ? (watchDuration ?? 0) / totalDuration : 0;
  const backdrop = state.media.backdropSrc;
  const card = (episode: Episode, index: number) => ({
    name: getEpisodeName(episode),
    picture: {
      url: episode.stillPathSrc || backdrop,
      fallbackUrl: tmdbImageUrl(episode.stillPath, 'w500'),
    },
    note: formatDuration(episode.duration ? episode.duration * 1000 : null),
    progress: index === watchedIndex ? progress : undefined,
    // The index counts within availableEpisodes, the same list that the cards are made from.
    onTap: () => inBackground(episodeActions.play(index)),
  });
  // A new key makes React build the cards afresh for another season, so no state inside them
  // carries over. The watched index is -1 when no episode matches, hence the floor of 0.
  return (
    <PictureCards
      key={chosenSeason}
      items={availableEpisodes}
      card={card}
      defaultAsset="assets/images/ep_image.png"
      shownIndex={Math.max(watchedIndex, 0)}
    />
  );
});

const NoEpisodes = observer(({ page: { state, episodeActions } }: PartProps) => {
  const { isSearched, isUnreachable, chosenSeason } = state.episodes;
  // This comes first because choosing a season resets both flags: until a search has ended, an
  // empty list means nothing.
  if (!isSearched) return <SectionNotice>正在加载剧集信息...</SectionNotice>;
  if (!isUnreachable) return <SectionNotice>没有找到可播放的剧集</SectionNotice>;
  // A tap chooses the same season again, which clears the flags and asks the source once more.
  return (
    <SectionNotice onTap={() => episodeActions.chooseSeason(chosenSeason!)}>
      剧集加载失败，点击重试
    </SectionNotice>
  );
});

/** Of the chosen season. */
export function getEpisodeCount({ media, title, episodes }: DetailPage['state']): string {
  // The count is null while searching or after a failure, so that 0 is passed on only when a
  // search really found nothing.
  const { isSearched, isUnreachable, availableEpisodes, currentSeasonMedia } = episodes;
  const found = isSearched && !isUnreachable ? availableEpisodes.length : null;
  const { season } = currentSeasonMedia ?? media;
  return getEpisodeCountStr(media, title.mediaInfo, { found, season });
}
