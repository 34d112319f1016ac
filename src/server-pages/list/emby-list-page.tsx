/*
 * Shows one library as a grid of cards, with search, filters and order in the header. The view
 * keeps no data of its own: it reads ServerListState and calls its load, loadMore and chooseOrder.
 * Paging is driven by an extra entry behind the last item, which asks for the next page when it is
 * rendered. Choosing an order reloads at once, while filters take effect when the sheet is
 * confirmed.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useMemo } from 'react';
import VideoLibrary from '~icons/ic/outline-video-library';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { EmbyListRoute, EmbySearchRoute } from '../../routes/routes';
import { CardGrid } from '../../ui/cards/card-grid';
import { EmptyNote } from '../../ui/empty-note';
import { HeaderButton } from '../../ui/header-button';
import { ALL, yearOptions } from '../../ui/lists/chip-choice';
import { ChipSheet, Chips } from '../../ui/lists/chip-sheet';
import { FilterButton } from '../../ui/lists/filter-button';
import { OrderButton } from '../../ui/lists/order-button';
import { Page } from '../../ui/page';
import { RetryNote } from '../../ui/retry-note';
import { Spinner } from '../../ui/spinner';
import { type ListedItem, useGridCard } from '../server-cards';
import { serverPageServices } from '../server-page-services';
import styles from './emby-list-page.module.css';
import { ServerListState, serverListOrders } from './server-list-state';

interface ListProps {
  state: ServerListState;
}

const EmbyListView = observer(({ state }: ListProps) => {
  const { args, close } = state.context;
  return (
    <Page
      title={args.title}
      onBack={() => close()}
      actions={
        <>
          <HeaderButton
            label="搜索"
            icon="ic_search"
            onTap={() => void appRouter.push(EmbySearchRoute(args))}
          />
          <FilterButton
            sheet={(confirm) => <Filters state={state} onConfirm={confirm} />}
            onConfirm={state.load}
          />
          <OrderButton
            orders={serverListOrders}
            current={state.order}
            onChoose={state.chooseOrder}
          />
        </>
      }
    >
      <Items state={state} />
    </Page>
  );
});

/**
 * The chips change the choices in the state directly, and the list stays as it is until onConfirm
 * leads to a load. While no genres have arrived, the first row offers just ALL and the years can
 * still be used.
 */
const Filters = observer(({ state, onConfirm }: ListProps & { onConfirm: () => void }) => {
  // A Map keeps the server's order for the chips and shows an id that comes twice once.
  const names = new Map(state.genres.map(({ Id, Name }) => [Id ?? '', Name ?? '未知分类']));
  return (
    <ChipSheet onConfirm={onConfirm}>
      <Chips
        title="题材"
        options={[ALL, ...names.keys()]}
        choice={state.chosenGenres}
        label={(id) => names.get(id) ?? id}
      />
      <Chips title="年份" options={yearOptions} choice={state.chosenYears} />
    </ChipSheet>
  );
});

/** Stands behind the last item while there is more. */
const MORE = { id: 'more' } as const;

const Items = observer(({ state }: ListProps) => {
  const { items, hasMore, connection, services } = state;
  // MORE is a card like the others, so the grid needs no paging of its own. With 100 items and
  // more to come it gets 101 entries.
  const shown = useMemo(() => (hasMore ? [...items, MORE] : items), [items, hasMore]);
  // The hooks have to run before the early returns below, even while connection is still null.
  // Cards are drawn only from items, and those arrive in the same action as the connection.
  const itemCard = useGridCard({ connection: connection!, servers: services.servers });
  // MORE has an id but no name, and that tells it from a listed item.
  const card = useMemo(
    () => (item: ListedItem | typeof MORE) =>
      'name' in item ? itemCard(item) : <More key={item.id} state={state} />,
    [state, itemCard],
  );
  // Has to come before the check for no items: a failed load leaves the list empty, too, and would
  // otherwise read as an empty library.
  if (state.failure) return <RetryNote text={state.failure} onRetry={() => void state.load()} />;
  if (state.isLoading) {
    return (
      <EmptyNote icon={<Spinner />}>
        <span className={styles.late}>正在加载数据...</span>
      </EmptyNote>
    );
  }
  if (items.length === 0) return <EmptyNote icon={<VideoLibrary />}>暂无内容</EmptyNote>;
  return <CardGrid items={shown} card={card} isUnderBar={false} />;
});

/** Who sees it has come to the end of what is there. */
const More = observer(({ state }: ListProps) => {
  // A page that fails leaves items unchanged, so the effect does not run again and the server is
  // not asked over and over. The next try is then up to the button.
  const { items, hasMoreFailed } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each page it may still be in sight
  useEffect(() => inBackground(state.loadMore()), [state, items]);
  return (
    <div className={styles.more}>
      {hasMoreFailed ? (
        <button type="button" onClick={() => inBackground(state.loadMore())}>
          重试
        </button>
      ) : (
        <Spinner />
      )}
    </div>
  );
});

/**
 * The state begins to load in its constructor, so the view has no first load to start.
 */
export const EmbyListPage = definePage(EmbyListRoute, {
  createState: (context) => new ServerListState(serverPageServices(), context),
  view: EmbyListView,
});
