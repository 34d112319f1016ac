/*
 * Draws the page of one film or series. `createState` takes the services from the locator, builds
 * the state and the actions around it, and hands them on as one `DetailPage`, which the view
 * passes to its parts. The parts read observable fields while they are drawn, so an answer that
 * comes late redraws the parts that read it and leaves the others alone. Most taps go back through
 * `actions`; a person's card goes straight to the router.
 */
import { observer } from 'mobx-react-lite';
import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { appRouter } from '../app/navigator';
import { definePage } from '../app/page';
import type { MediaActor } from '../backend/media-details';
import { ReportUtils } from '../backend/report-utils';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { inBackground } from '../base/in-background';
import { DatabaseRepository } from '../database/database-repository';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { titleKeyOf } from '../database/library/title-key';
import { detailTitle } from '../database/library/title-names';
import { SeasonFiles } from '../episodes/season-files';
import { buildMediaItemWidget100 } from '../library/cards/media-cards';
import { FavoriteCubit } from '../library/favourites/favorite-cubit';
import { LibraryStore } from '../library/library-store';
import { VelmoraPlayer } from '../player/velmora-player';
import { ListContentRoute, MediaDetailRoute } from '../routes/routes';
import { tmdbImageUrl } from '../ui/pictures/picture-services';
import { ActionRow, FavoriteButton, PlayButton } from '../ui/title-page/action-row';
import { InfoBlock } from '../ui/title-page/info-block';
import { Overview } from '../ui/title-page/overview';
import { PeopleRow, type Person } from '../ui/title-page/people-row';
import { PictureCards } from '../ui/title-page/picture-cards';
import { StreamCards } from '../ui/title-page/stream-cards';
import { TitleHeader, TitleLogo } from '../ui/title-page/title-header';
import {
  FileLines,
  TitlePage,
  TitleRow,
  TitleSection,
  USUAL_COLOR,
} from '../ui/title-page/title-page';
import { DetailActions, type DetailPage } from './detail-actions';
import {
  getDateStr,
  getFileLines,
  getOverview,
  getRatingItems,
  getRole,
  isFilm,
} from './detail-texts';
import { EpisodeActions } from './episodes/episode-actions';
import { getEpisodeCount, Series } from './episodes/series-view';
import { describeStreams } from './file/stream-cards';
import { getMovieVersionName } from './file/version-names';
import { MediaDetailState } from './media-detail-state';
import { getProgressText } from './play-choice';

/**
 * The cut is made while drawing, after `similarMedia` has dropped removed rows. If 12 were found
 * and one of the first ten is removed, 11 remain and the row still shows ten.
 */
const MOST_SIMILAR = 10;

/** Each part is drawn again by itself when its own values change. */
const MediaDetailView = observer(({ state: page }: { state: DetailPage }) => (
  <TitlePage color={page.state.dominantColor ?? USUAL_COLOR}>
    <Header page={page} />
    <Info page={page} />
    <Actions page={page} />
    <Series page={page} />
    <Versions page={page} />
    <Plot page={page} />
    <Cast page={page} />
    <SimilarTitles page={page} />
    <Streams page={page} />
    <File page={page} />
  </TitlePage>
));

/**
 * Parts get the whole page, not single values: reading a field inside the part's own observer is
 * what ties the redraw to that part. Read in the parent, the same field would redraw the parent
 * too.
 */
interface PartProps {
  page: DetailPage;
}

const Header = observer(({ page: { state, actions } }: PartProps) => {
  const { media, title } = state;
  // `||` lets an empty address fall through to the backdrop of the title's details, which `??`
  // would not.
  const backdrop = {
    url: media.backdropSrc || title.mediaInfo?.backdropSrc,
    fallbackUrl: tmdbImageUrl(media.posterPath, 'w500'),
  };
  return (
    <TitleHeader
      backdrop={backdrop}
      poster={{ url: media.posterSrc }}
      onBack={actions.close}
      onMore={() => inBackground(actions.openMenu())}
    >
      <TitleLogo name={detailTitle(media)} logoUrl={title.logoUrl} />
    </TitleHeader>
  );
});

const Info = observer(({ page: { state } }: PartProps) => {
  const { media, title, tags } = state;
  const genres = title.mediaInfo?.genres?.map(({ name }) => name).join('/');
  const isKnownTitle = titleKeyOf(media) !== null;
  // For genres, null and '' differ: a known title whose details are not there gives null, while a
  // row without a title key, or details without genres, gives ''.
  return (
    <InfoBlock
      ratings={isKnownTitle ? getRatingItems(title.mediaRating) : null}
      facts={[getDateStr(media, title.mediaInfo), getEpisodeCount(state)]}
      genres={genres ?? (isKnownTitle && !title.mediaInfo ? null : '')}
      tags={tags}
    />
  );
});

const Actions = observer(({ page: { state, actions, favorites } }: PartProps) => {
  // Favourites go by path, so after another version is chosen the button tells about that copy,
  // not about the film as a whole.
  const isFavorite = favorites.isFavorite(state.media.path);
  return (
    <ActionRow>
      <FavoriteButton
        isFavorite={isFavorite}
        label={isFavorite ? '取消' : '收藏'}
        onTap={() => void actions.toggleFavorite()}
      />
      <PlayButton
        progress={getProgressText(state.media, state.history)}
        onTap={() => void actions.play()}
      />
    </ActionRow>
  );
});

/** The copies of a film, when there are several. */
const Versions = observer(({ page: { state, actions } }: PartProps) => {
  const versions = state.movieVersionList;
  if (!isFilm(state.media) || versions.length < 2) return null;
  // The mark follows `playedFile`, not `media`: until the user picks a copy, the one watched last
  // is marked even if another was opened.
  const card = (version: ScraperMediaEntity, index: number) => ({
    name: getMovieVersionName(version, versions),
    picture: { url: version.posterSrc },
    isChosen: version.path === state.playedFile.path,
    // The index is a position in `versions`, so the cards have to keep the order of
    // `movieVersionList`.
    onTap: () => inBackground(actions.chooseVersion(index)),
  });
  return (
    <TitleSection title="多版本" aside={`共${versions.length}个版本`}>
      <PictureCards items={versions} card={card} />
    </TitleSection>
  );
});

/**
 * `toggleOverview` can be handed over bare because it is an arrow function held by the state and
 * keeps its `this`.
 */
const Plot = observer(({ page: { state } }: PartProps) => (
  <Overview
    text={getOverview(state.media, state.title.mediaInfo)}
    isExpanded={state.isOverviewExpanded}
    onToggle={state.toggleOverview}
  />
));

const Cast = observer(({ page: { state } }: PartProps) => (
  <PeopleRow title="演职人员" people={state.title.actorList.map(toPerson)} />
));

/** A tap shows what else of theirs is in the library. */
function toPerson(actor: MediaActor): Person {
  const { id, name, profilepathSrc, profile_path } = actor;
  const openTitles = () =>
    void appRouter.push(
      ListContentRoute({ mediaType: 'all', title: name ?? '影人', personId: `${id}` }),
    );
  // Without an id there is nothing to search by, and the template string would turn null into the
  // text 'null'; so `open` is left undefined.
  return {
    name,
    role: getRole(actor),
    picture: { url: profilepathSrc ?? tmdbImageUrl(profile_path, 'w185') },
    open: id === null ? undefined : openTitles,
  };
}

const SimilarTitles = observer(({ page: { state } }: PartProps) => {
  const { similarMedia } = state;
  if (similarMedia.length === 0) return null;
  return (
    <TitleSection title="更多精彩">
      <TitleRow>{similarMedia.slice(0, MOST_SIMILAR).map(buildMediaItemWidget100)}</TitleRow>
    </TitleSection>
  );
});

const Streams = observer(({ page: { state } }: PartProps) => (
  <StreamCards cards={state.mediaDetailInfo ? describeStreams(state.mediaDetailInfo) : []} />
));

/**
 * Tells about the row on show, which can differ from the copy that the play button means. Within
 * this module the name hides the browser's own `File`.
 */
const File = observer(({ page: { state } }: PartProps) => (
  <FileLines lines={getFileLines(state.media)} />
));

export const MediaDetailPage = definePage(MediaDetailRoute, {
  createState({ args, scope, close, drawWhen }): DetailPage {
    const favorites = locator.get(FavoriteCubit);
    // State and actions share this one object, and `favorites` in it is the same instance that the
    // favourite button reads.
    const services = {
      repository: locator.get(DatabaseRepository),
      api: locator.get(VelmoraApiService),
      seasonFiles: locator.get(SeasonFiles),
      player: locator.get(VelmoraPlayer),
      library: locator.get(LibraryStore),
      events: locator.get(AppEventBus),
      favorites,
    };
    inBackground(locator.get(ReportUtils).reportAutofillByApp(false));
    // The constructor already starts loading, so `whenReady` is read after it. A later `load` puts
    // a new promise there, which `drawWhen` is not given here.
    const state = new MediaDetailState(services, args.mediaEntity, scope);
    drawWhen(state.whenReady);
    const actions = new DetailActions(state, services, close);
    return { state, actions, episodeActions: new EpisodeActions(state), favorites };
  },
  view: MediaDetailView,
  isDarkAtTop: () => true,
});
