/*
 * Draws the user's favourites and collections as rows of posters, one section for each, and opens
 * the pages behind them. The state loads itself when it is created, and the views observe it.
 * Creating and reordering go through the state, while adding titles happens on a pushed page,
 * after which everything is read again. Favourites are also read again whenever the page is
 * uncovered.
 */
import { observer } from 'mobx-react-lite';
import Add from '~icons/ic/outline-create-new-folder';
import Info from '~icons/ic/outline-info';
import Sort from '~icons/ic/round-swap-vert';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import type { UserCollectionDetailVo } from '../../backend/collections';
import { inBackground } from '../../base/in-background';
import { VideoCollections } from '../../collections/kinds';
import { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { cardTitle } from '../../database/library/title-names';
import {
  EditCollectionSortRoute,
  FavoriteRoute,
  ListContentRoute,
  UserCollectionDetailRoute,
  UserCollectionListRoute,
} from '../../routes/routes';
import { Card } from '../../ui/cards/card';
import { CardLine } from '../../ui/cards/card-line';
import { SectionRow } from '../../ui/cards/section-row';
import { showAddCollectionDialog } from '../../ui/dialogs/add-collection-dialog';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { EmptyNote } from '../../ui/empty-note';
import { HeaderButton } from '../../ui/header-button';
import { Page } from '../../ui/page';
import { Spinner } from '../../ui/spinner';
import { cardYear } from '../cards/card-texts';
import { pictureOf } from '../cards/media-cards';
import { LibraryStore } from '../library-store';
import { showCollectionIntroductionDialog } from './collection-introduction-dialog';
import styles from './user-collection-list-page.module.css';
import { UserCollectionListState } from './user-collection-list-state';

interface ListProps {
  state: UserCollectionListState;
}

const UserCollectionListView = observer(({ state }: ListProps) => (
  <Page
    title={
      <span className={styles.title}>
        合集
        <button type="button" aria-label="合集简介" onClick={showCollectionIntroductionDialog}>
          <Info />
        </button>
      </span>
    }
    actions={
      <>
        <HeaderButton label="排序" icon={<Sort />} onTap={() => inBackground(editOrder(state))} />
        <HeaderButton
          label="添加合集"
          icon={<Add />}
          onTap={() => showAddCollectionDialog((name) => inBackground(state.create(name)))}
        />
      </>
    }
  >
    <Collections state={state} />
  </Page>
));

async function editOrder(state: UserCollectionListState): Promise<void> {
  // A copy, so that the sorting page can move entries about without touching the list shown here.
  const collections = [...state.collections];
  const order = await appRouter.push(EditCollectionSortRoute({ collections }));
  // Leaving the page without an answer saves nothing.
  if (order) await state.saveOrder(order);
}

const Collections = observer(({ state }: ListProps) => {
  const { isLoading, collections, favorites } = state;
  // The note appears only if both lists are empty; one favourite is enough to draw the page.
  // Favourites may arrive before the collections, but the spinner stays until loading is over.
  if (isLoading || collections.length + favorites.length === 0) {
    return <EmptyNote>{isLoading ? <Spinner /> : '暂无合集'}</EmptyNote>;
  }
  // The favourites get no fill, since their section is drawn only when there are some. A
  // collection without an id takes its position as key. The count is the backend's, else the
  // length of mediaList, else 0, and can exceed the posters: with a count of 12 and nine titles in
  // the library, the row says 12 and draws nine.
  return (
    <div className={styles.list}>
      {favorites.length > 0 && (
        <Section
          name="我的收藏"
          count={favorites.length}
          media={favorites}
          open={() => void appRouter.push(FavoriteRoute())}
        />
      )}
      {collections.map((collection, index) => (
        <Section
          key={collection.collectionId ?? `${index}`}
          name={nameOf(collection)}
          count={collection.count ?? collection.mediaList?.length ?? 0}
          media={state.mediaOf(collection)}
          open={() => void appRouter.push(UserCollectionDetailRoute({ collection }))}
          fill={() => inBackground(fill(collection, state))}
        />
      ))}
    </div>
  );
});

function nameOf({ name }: UserCollectionDetailVo): string {
  // Matches this exact name and changes the label alone; the collection passed on to its own page
  // keeps the plain name.
  if (name === '隐私空间') return '隐私空间（TV端不显示）';
  // Stands in for a missing name only, not for an empty one.
  return name ?? '未命名合集';
}

async function fill(
  { collectionId }: UserCollectionDetailVo,
  state: UserCollectionListState,
): Promise<void> {
  // Without a valid id the next page would have no collection to add to. Null and 0 fail the first
  // test, a negative id such as -1 the second.
  if (!collectionId || collectionId < 1) {
    dialogHost.showToast('合集ID无效', 'warning');
    return;
  }
  await appRouter.push(
    ListContentRoute({
      mediaType: 'all',
      title: '添加到合集',
      isAddCollection: true,
      isShowBack: true,
      collectionId,
    }),
  );
  // Reads the collections as well as the favourites. The list stays on screen meanwhile, because
  // load does not set isLoading back to true.
  await state.load();
}

interface SectionProps {
  name: string;
  count: number;
  media: readonly ScraperMediaEntity[];
  open: () => void;
  /** What a tap on the empty place does. */
  fill?: () => void;
}

/**
 * What decides is media, not count: a collection whose titles are all absent from the library
 * shows the button for adding, though its heading may say 5. Without fill the button does nothing.
 */
const Section = ({ name, count, media, open, fill }: SectionProps) => (
  <SectionRow title={name} all={{ text: `全部 ${count}`, open }} height={236}>
    {media.length > 0 ? (
      <CardLine items={media} shape="poster" draw={drawTitle} />
    ) : (
      <button type="button" className={styles.empty} onClick={fill}>
        <Add />
        添加影片
      </button>
    )}
  </SectionRow>
);

/**
 * Kept outside the component, so CardLine gets the same function at each drawing.
 */
const drawTitle = (media: ScraperMediaEntity) => (
  <Card
    shape="poster"
    picture={pictureOf(media)}
    title={cardTitle(media)}
    subtitle={cardYear(media)}
  />
);

export const UserCollectionListPage = definePage(UserCollectionListRoute, {
  createState({ scope, onUncovered }) {
    const services = {
      collections: locator.get(VideoCollections),
      repository: locator.get(DatabaseRepository),
      library: locator.get(LibraryStore),
    };
    // No load is started here, as the constructor does that itself.
    const state = new UserCollectionListState(services, scope);
    // Favourites can change on the pages opened from here. The collections are not read again at
    // this point; fill does so after adding titles.
    onUncovered(() => inBackground(state.loadFavorites()));
    return state;
  },
  view: UserCollectionListView,
});
