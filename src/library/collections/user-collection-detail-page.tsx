/*
 * Draws the page of one collection and turns taps into calls on its state. createState builds a
 * UserCollectionDetailState from the route's collection and the shared services, and the views
 * read that state as observers, so they follow its changes by themselves. While isSelecting is
 * true, the header shows other actions, a bar appears at the bottom and the cards take part in the
 * selection. Adding titles happens on other pages: the functions here push one, wait until it is
 * left and then load the collection again.
 */
import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';
import More from '~icons/ic/round-more-horiz';
import { AppEventBus, MainScreenTabSwitchEvent } from '../../app/events';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { VideoCollections } from '../../collections/kinds';
import { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import {
  ListContentRoute,
  MainRoute,
  SearchRoute,
  UserCollectionDetailRoute,
  WatchModeSettingRoute,
} from '../../routes/routes';
import { BottomBar } from '../../ui/bottom-bar';
import { CardGrid } from '../../ui/cards/card-grid';
import { ActionMenu, type ActionOption } from '../../ui/dialogs/action-menu';
import { showAddCollectionDialog } from '../../ui/dialogs/add-collection-dialog';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { showMenu } from '../../ui/dialogs/show-menu';
import { EmptyNote } from '../../ui/empty-note';
import { HeaderButton, HeaderText } from '../../ui/header-button';
import { OrderButton } from '../../ui/lists/order-button';
import { Page } from '../../ui/page';
import { Spinner } from '../../ui/spinner';
import { buildMediaItemWidget } from '../cards/media-cards';
import { FavoriteCubit } from '../favourites/favorite-cubit';
import { LibraryStore } from '../library-store';
import { collectionOrders } from './collection-orders';
import { selectionKey } from './collection-picker';
import styles from './user-collection-detail-page.module.css';
import { UserCollectionDetailState } from './user-collection-detail-state';

interface DetailProps {
  state: UserCollectionDetailState;
}

/**
 * Reads title from the state, not from the route's collection, so a successful rename shows in the
 * header at once.
 */
const UserCollectionDetailView = observer(({ state }: DetailProps) => (
  <Page
    title={state.title}
    actions={state.isSelecting ? <SelectionActions state={state} /> : <Actions state={state} />}
  >
    <Titles state={state} />
    {state.isSelecting && (
      <BottomBar isOver>
        <span>已选择{state.selected.size}项</span>
        <button
          type="button"
          className={styles.act}
          onClick={() => inBackground(state.removeSelected())}
        >
          移出合集
        </button>
      </BottomBar>
    )}
  </Page>
));

/**
 * Needs no observer, unlike its neighbours: the state is touched in the taps alone, and nothing
 * observable is read while drawing.
 */
const SelectionActions = ({ state }: DetailProps) => (
  <>
    <HeaderText onTap={() => state.setSelecting(false)}>取消</HeaderText>
    <HeaderText onTap={() => state.selectAll()}>全选</HeaderText>
  </>
);

const Actions = observer(({ state }: DetailProps) => (
  <>
    <HeaderButton label="搜索" icon="ic_search" onTap={() => inBackground(addBySearch(state))} />
    <OrderButton
      orders={collectionOrders}
      current={state.sortKey}
      onChoose={(key) => {
        // Setting the key is enough. Titles reads it, and the media getter sorts by it, so the
        // grid is drawn anew without another load.
        state.sortKey = key;
      }}
    />
    <HeaderButton
      label="更多"
      icon={<More />}
      onTap={(button) => inBackground(openMore(button, state))}
    />
  </>
));

const Titles = observer(({ state }: DetailProps) => {
  const { media, isSelecting, sortKey } = state;
  // The function stays the same as long as the state does, so a new order or list hands CardGrid
  // no new card function. It may leave out the selection because TitleCard reads that itself.
  const card = useMemo(
    () => (one: ScraperMediaEntity) => <TitleCard key={one.path} {...{ media: one, state }} />,
    [state],
  );
  // Loading is asked first, since the list is empty until the first load ends and would otherwise
  // be announced as an empty collection.
  if (state.isLoading || media.length === 0) {
    return <EmptyNote>{state.isLoading ? <Spinner /> : '合集中还没有影片'}</EmptyNote>;
  }
  return <CardGrid arrangement={sortKey} items={media} card={card} isUnderBar={isSelecting} />;
});

/**
 * The builder is called as a plain function inside the observer, so what it reads while it runs is
 * tracked for this one card.
 */
const TitleCard = observer(({ media, state }: DetailProps & { media: ScraperMediaEntity }) =>
  buildMediaItemWidget(media, {
    isAddMode: state.isSelecting,
    isSelected: state.selected.has(selectionKey(media)),
    // Toggling and the isSelected test both go through selectionKey; if one side used another key,
    // a tapped card would not appear chosen.
    onToggleSelection: () => state.toggle(media),
  }),
);

async function addBySearch(state: UserCollectionDetailState): Promise<void> {
  const { collectionId } = state.collection;
  await appRouter.push(SearchRoute({ isAddMode: true, collectionId }));
  // Runs after the search page is left, because push is awaited; titles added there appear through
  // this load.
  await state.load();
}

async function addFromLibrary(state: UserCollectionDetailState): Promise<void> {
  const { collectionId } = state.collection;
  // The first test catches null, undefined and 0, the second negative ids: -3 is truthy and is
  // stopped only by being below 1.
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
  await state.load();
}

/** The folder tab of the main page, where sources are chosen. */
function openFolders(): void {
  appRouter.popUntil(MainRoute.routeName);
  // The pop comes first and the event follows from a timer 100 ms later, so listeners hear of the
  // tab switch after the pages above the main one were told to go.
  setTimeout(() => locator.get(AppEventBus).fire(new MainScreenTabSwitchEvent(3)), 100);
}

/**
 * The order of the keys is the order of the menu. An entry without types is offered for every
 * collection; one with types only where the collection's type is listed, null included.
 */
const actions = {
  child: { label: '设置TV端为少儿模式', icon: 'ic_device_binding', types: ['child'] },
  library: { label: '从影视库添加', icon: 'ic_video' },
  folders: { label: '从文件夹添加', icon: 'ic_folder_add' },
  rename: { label: '重命名合集', icon: 'ic_log', types: ['normal'] },
  remove: { label: '移出合集', icon: 'orx/ic_list' },
  delete: { label: '删除合集', icon: 'remove_lib', types: ['normal', null], isDangerous: true },
} as const;
type Action = keyof typeof actions;

/** What can be done depends on who has made the collection. */
export function optionsFor(type: string | null): ActionOption<Action>[] {
  // For 'normal' this gives library, folders, rename, remove and delete; for 'child' it gives
  // child, library, folders and remove. A null type may be deleted but not renamed, and 'favorite'
  // is left with library, folders and remove.
  return Object.entries(actions).flatMap(([key, action]) => {
    // The cast widens the literal tuple, whose own includes would not accept an arbitrary string
    // or null.
    if ('types' in action && !(action.types as readonly unknown[]).includes(type)) return [];
    const { label, icon } = action;
    // The presence of the field counts, not its value: an entry with isDangerous set to false
    // would be marked as dangerous, too.
    const isDangerous = 'isDangerous' in action;
    return [{ key: key as Action, label, icon: `assets/images/${icon}.png`, isDangerous }];
  });
}

async function openMore(button: HTMLElement, state: UserCollectionDetailState): Promise<void> {
  const options = optionsFor(state.collection.type);
  const key = await showMenu<Action>(button, 'below', (close) => (
    <ActionMenu {...{ options, close }} />
  ));
  // Not awaited and not followed by a load, as opposed to adding from the library. A menu answer
  // that equals none of these keys does nothing.
  if (key === 'child') void appRouter.push(WatchModeSettingRoute());
  if (key === 'library') await addFromLibrary(state);
  if (key === 'folders') openFolders();
  if (key === 'rename') askName(state);
  // Removes nothing yet; it starts the selection, and the button in the bottom bar does the
  // removal.
  if (key === 'remove') state.setSelecting(true);
  if (key === 'delete') askToDelete(state);
}

function askName(state: UserCollectionDetailState): void {
  // The field is filled from state.title, which a rename updates, so a second rename starts from
  // the name that the first one gave.
  showAddCollectionDialog((name) => inBackground(state.rename(name)), {
    title: '重命名合集',
    hintText: '输入合集名称',
    name: state.title,
  });
}

function askToDelete(state: UserCollectionDetailState): void {
  // The deletion runs from the dialog's callback. Closing the page is left to the state, which
  // does so only when the deletion has succeeded.
  showCommonDialog('确认删除该合集及其关联媒体？', () => inBackground(state.delete()), '删除合集', {
    confirmTextColor: 'var(--error)',
  });
}

export const UserCollectionDetailPage = definePage(UserCollectionDetailRoute, {
  createState({ args, scope, close, drawWhen, onUncovered }) {
    const services = {
      collections: locator.get(VideoCollections),
      repository: locator.get(DatabaseRepository),
      hearts: locator.get(FavoriteCubit),
      library: locator.get(LibraryStore),
    };
    const state = new UserCollectionDetailState(args.collection, services, scope, () => close());
    // Ends the spinner, as isLoading starts true and load turns it off. Later loads do not turn it
    // on again, so the old grid stays until the new data is there.
    drawWhen(state.load());
    // Hearts are taken away on the pages of titles, too.
    onUncovered(() => state.isFavorites && inBackground(state.load()));
    return state;
  },
  view: UserCollectionDetailView,
});
