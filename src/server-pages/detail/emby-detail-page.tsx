/*
 * Draws the detail page of one item on a media server and wires it to its state and actions.
 * `createState` builds both once and the view passes the pair to each part as the same props.
 * Until the item has arrived only a back button with a spinner or a retry note is shown; after
 * that the parts read the item straight from the state. Data flows from the state into the parts,
 * and taps go back through the actions or, for simple cases, to the state itself. The parts are
 * MobX observers, so each redraws when something it has read changes.
 */
import { observer } from 'mobx-react-lite';
import BackIcon from '~icons/ic/round-arrow-back-ios-new';
import { AppEventBus } from '../../app/events';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { host } from '../../host/current';
import { EmbyRepositoryImpl } from '../../media-servers/emby-repository-impl';
import type { MediaSource } from '../../media-servers/media-source';
import { VelmoraPlayer } from '../../player/velmora-player';
import { EmbyDetailRoute } from '../../routes/routes';
import { Card } from '../../ui/cards/card';
import { RetryNote } from '../../ui/retry-note';
import { Spinner } from '../../ui/spinner';
import { ActionRow, FavoriteButton, PlayButton } from '../../ui/title-page/action-row';
import { InfoBlock } from '../../ui/title-page/info-block';
import { Overview } from '../../ui/title-page/overview';
import { PeopleRow } from '../../ui/title-page/people-row';
import { PictureCards } from '../../ui/title-page/picture-cards';
import { TitleHeader, TitleLogo } from '../../ui/title-page/title-header';
import {
  FileLines,
  TitlePage,
  TitleRow,
  TitleSection,
  USUAL_COLOR,
} from '../../ui/title-page/title-page';
import { openItem } from '../server-cards';
import { ServerDetailActions } from './detail-actions';
import styles from './emby-detail-page.module.css';
import {
  formatMediaSpec,
  formatRuntime,
  getDateStr,
  getDisplayTitle,
  getPeople,
  getProgressText,
  getRating,
  getRole,
  getVersionName,
} from './item-texts';
import { type PartProps, Series } from './season-view';
import { ServerDetailState } from './server-detail-state';

/**
 * An upper limit for the row of related cards; shorter lists are shown whole.
 */
const MOST_RELATED = 10;

/**
 * The prop is called `state` but holds the pair of state and actions, hence the renaming to
 * `page`.
 */
const EmbyDetailView = observer(({ state: page }: { state: PartProps }) => {
  const { state, actions } = page;
  // The parts below use `state.item!` without a check of their own and rely on this return. Moving
  // one of them above it would make it fail while the item is still loading.
  if (!state.item) return <Waiting {...page} />;
  return (
    <TitlePage color={state.dominantColor ?? USUAL_COLOR}>
      <TitleHeader backdrop={state.poster} poster={state.poster} onBack={actions.close}>
        <TitleLogo name={state.item.Name ?? ''} logoUrl={null} />
      </TitleHeader>
      <Info {...page} />
      <Actions {...page} />
      <Versions {...page} />
      <Series {...page} />
      <Cast {...page} />
      <Plot {...page} />
      <Related {...page} />
      <FileLines lines={[`文件路径:${state.item.Path ?? ''}`]} />
    </TitlePage>
  );
});

/**
 * Brings its own back button because the header, which has the usual one, needs the item. A
 * failure takes the place of the spinner, and retrying runs the whole `load` again.
 */
const Waiting = observer(({ state, actions }: PartProps) => (
  <div className={styles.waiting}>
    <button type="button" aria-label="返回" onClick={actions.close}>
      <BackIcon />
    </button>
    {state.failure ? (
      <RetryNote text={state.failure} onRetry={() => void state.load()} />
    ) : (
      <Spinner />
    )}
  </div>
));

const Info = observer(({ state }: PartProps) => {
  const item = state.item!;
  // An empty text when the length is unknown or rounds to zero minutes. The `&&` below then passes
  // that empty text on, so no label appears without a value.
  const runtime = formatRuntime(item);
  const format = formatMediaSpec(item);
  return (
    <InfoBlock
      ratings={[{ icon: 'assets/images/score.png', value: getRating(item) }]}
      facts={[getDateStr(item), runtime && `时长：${runtime}`]}
      genres={(item.Genres ?? []).join('.')}
      tags={format ? [`格式：${format}`] : []}
    />
  );
});

/**
 * Taps don't wait for a promise, so the actions run through `inBackground`. `play` is called with
 * no argument on purpose: handed over directly, it could take whatever the button passes for an
 * episode index.
 */
const Actions = observer(({ state, actions }: PartProps) => (
  <ActionRow>
    <FavoriteButton
      isFavorite={state.isFavorite}
      isBusy={state.isFavoriteLoading}
      label={state.isFavorite ? '已收藏' : '收藏'}
      onTap={() => inBackground(actions.toggleFavorite())}
    />
    <PlayButton
      progress={getProgressText(state.item!)}
      onTap={() => inBackground(actions.play())}
    />
  </ActionRow>
));

const Versions = observer(({ state, actions }: PartProps) => {
  const { movieVersions, chosenMovieVersion } = state;
  // Films with nothing to choose from, and items of other types with an empty list, get no section
  // at all.
  if (movieVersions.length === 0) return null;
  // The versions share the item's own picture, so the name alone tells them apart. The index ties
  // card, mark and tap together and must stay the place in `movieVersions`.
  const card = (version: MediaSource, index: number) => ({
    name: getVersionName(version, index),
    picture: state.pictureOf(state.item!),
    isChosen: index === chosenMovieVersion,
    onTap: () => actions.chooseMovieVersion(index),
  });
  return (
    <TitleSection title="多版本" aside={`共${movieVersions.length}个版本`}>
      <PictureCards items={movieVersions} card={card} />
    </TitleSection>
  );
});

const Cast = observer(({ state }: PartProps) => {
  const { connection } = state.args;
  // Without an image tag no address is built, and the null url leaves it to the row to draw a
  // person without a picture. The order, directors first, comes from `getPeople`.
  const people = getPeople(state.item!).map((person) => ({
    name: person.Name,
    role: getRole(person),
    picture: person.PrimaryImageTag
      ? state.services.servers.itemImage(connection, person.Id, person.PrimaryImageTag)
      : { url: null },
  }));
  return <PeopleRow title="演员" people={people} />;
});

/**
 * Whether the text is unfolded is kept in the state, not in the component, so it survives a redraw
 * or a remount of this part. `toggleOverview` is passed without its object and therefore has to be
 * bound to the state.
 */
const Plot = observer(({ state }: PartProps) => (
  <Overview
    text={state.item?.Overview ?? ''}
    isExpanded={state.isOverviewExpanded}
    onToggle={state.toggleOverview}
  />
));

const Related = observer(({ state }: PartProps) => {
  const { similarItems, relatedEpisodes, parentSeries } = state;
  // Similar items win and the two lists are never mixed. With 14 similar items the first 10 appear
  // under "更多精彩"; with none, 5 related episodes appear under "更多剧集". The title below repeats the
  // same test and has to change along with this one.
  const items = similarItems.length > 0 ? similarItems : relatedEpisodes;
  if (items.length === 0) return null;
  return (
    <TitleSection title={similarItems.length > 0 ? '更多精彩' : '更多剧集'}>
      <TitleRow>
        {items.slice(0, MOST_RELATED).map((item) => (
          <Card
            key={item.Id}
            shape="poster"
            picture={state.pictureOf(item)}
            title={getDisplayTitle(item, parentSeries?.Name ?? null)}
            subtitle={`${item.ProductionYear ?? ''}`}
            onTap={() => openItem(state.args.connection, item.Id)}
          />
        ))}
      </TitleRow>
    </TitleSection>
  );
});

export const EmbyDetailPage = definePage(EmbyDetailRoute, {
  // Gathers the services here so that the state takes them as arguments and tests can pass their
  // own.
  createState({ args, scope, close }): PartProps {
    const services = {
      servers: locator.get(EmbyRepositoryImpl),
      player: locator.get(VelmoraPlayer),
      events: locator.get(AppEventBus),
      app: host().app,
    };
    // Nothing here calls `load`, as the state starts loading when it is constructed. It also gets
    // the page's scope.
    const state = new ServerDetailState(services, args, scope);
    return { state, actions: new ServerDetailActions(state, () => close()) };
  },
  view: EmbyDetailView,
  isDarkAtTop: () => true,
});
