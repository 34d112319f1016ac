/*
 * Shows the favourites in two tabs, films and series, as cards with a heart. One state object
 * feeds both tabs and is loaded when the page opens, when it is uncovered again and when the
 * favourites are reported as changed. A tap on a card opens the title, and a tap on its heart goes
 * through the cubit that all pages share.
 */
import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';
import Heart from '~icons/ic/round-favorite-border';
import { AppEventBus, FavoritesUpdatedEvent } from '../../app/events';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { FavoriteRoute, MediaDetailRoute } from '../../routes/routes';
import { CardGrid } from '../../ui/cards/card-grid';
import { EmptyNote } from '../../ui/empty-note';
import { Page } from '../../ui/page';
import { Spinner } from '../../ui/spinner';
import { Tabs } from '../../ui/tabs';
import { buildFavoriteItemWidget } from '../cards/media-cards';
import { FavoriteCubit } from './favorite-cubit';
import styles from './favorite-page.module.css';
import { FavoritePageState } from './favorite-page-state';

const FavoriteView = observer(({ state }: { state: FavoritePageState }) => (
  <Page title="我的收藏">
    {state.isLoading ? (
      <EmptyNote>
        <Spinner />
      </EmptyNote>
    ) : (
      <Tabs
        tabs={[
          ['电影', () => <Favorites state={state} type="movie" label="电影" />],
          ['剧集', () => <Favorites state={state} type="tv" label="剧集" />],
        ]}
      />
    )}
  </Page>
));

interface FavoritesProps {
  state: FavoritePageState;
  type: 'movie' | 'tv';
  label: string;
}

const Favorites = observer(({ state, type, label }: FavoritesProps) => {
  const media = state.ofType(type);
  // Keeps the same function from draw to draw as long as the state is the same, so the grid is not
  // handed a new one each time.
  const card = useMemo(
    () => (media: ScraperMediaEntity) => <FavoriteCard key={media.path} {...{ media, state }} />,
    [state],
  );
  // Each tab has its own note, so one can be empty while the other has cards.
  if (media.length === 0) return <EmptyNote icon={<Heart />}>还没有收藏的{label}</EmptyNote>;
  return (
    <div className={styles.grid}>
      <CardGrid items={media} card={card} isUnderBar={false} />
    </div>
  );
});

/**
 * The heart is read inside the card's own observer. A changed heart therefore redraws cards, not
 * the grid around them.
 */
const FavoriteCard = observer(
  ({ media, state }: { media: ScraperMediaEntity; state: FavoritePageState }) =>
    buildFavoriteItemWidget(
      media,
      state.hearts.isFavorite(media.path),
      () => void appRouter.push(MediaDetailRoute({ mediaEntity: media })),
      () => inBackground(state.toggle(media)),
    ),
);

export const FavoritePage = definePage(FavoriteRoute, {
  createState({ scope, drawWhen, onUncovered }) {
    const state = new FavoritePageState(
      locator.get(DatabaseRepository),
      locator.get(FavoriteCubit),
      scope,
    );
    // Only the first load is tied to the drawing of the page; the later ones run in the
    // background.
    drawWhen(state.load());
    const reload = () => inBackground(state.load());
    // A heart may have been taken back on the detail page, so the list is read again on return.
    onUncovered(reload);
    // The subscription is handed to the page's scope, so it does not have to be ended by hand
    // here.
    scope.add(locator.get(AppEventBus).on(FavoritesUpdatedEvent, reload));
    return state;
  },
  view: FavoriteView,
});
