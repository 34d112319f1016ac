/*
 * Draws the bar above a library list in one of two layouts: a tab shows its title with the number
 * of displayed titles, a page shows a back button and the title apart. The component keeps nothing
 * itself; it reads ListContentState and sends filter, order and rescan back to it. Search is the
 * exception and goes to the router.
 */
import { observer } from 'mobx-react-lite';
import ArrowBack from '~icons/ic/round-arrow-back-ios-new';
import Refresh from '~icons/ic/round-refresh';
import { appRouter } from '../../app/navigator';
import { inBackground } from '../../base/in-background';
import { SearchRoute } from '../../routes/routes';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { HeaderButton } from '../../ui/header-button';
import { FilterButton } from '../../ui/lists/filter-button';
import { OrderButton } from '../../ui/lists/order-button';
import { FilterSheet } from './filter-sheet';
import type { ListContentState } from './list-content-state';
import styles from './list-header.module.css';
import { listSortOrders } from './sort-orders';

/**
 * Filtering is wired in two halves: FilterSheet gets the state and a confirm callback, while
 * applyFilters hangs on the onConfirm of FilterButton. A list of mediaType 'unknown' gets the
 * rescan button in place of the filter.
 */
export const ListHeader = observer(({ state }: { state: ListContentState }) => {
  const { isTab, args, displayed, sortKey } = state;
  // isAddCollection goes on to SearchRoute as isAddMode, together with collectionId, so a search
  // opened from here has the same mode and collection as the list.
  const { title, isAddCollection: isAddMode, collectionId, mediaType } = args;
  return (
    <header className={styles.header}>
      <div className={styles.leading}>
        {isTab ? (
          <h1 className={styles.tabTitle}>
            {title}
            <span className={styles.count}>{displayed.length}</span>
          </h1>
        ) : (
          <HeaderButton
            label="返回"
            icon={<ArrowBack fontSize="small" />}
            onTap={() => appRouter.pop()}
          />
        )}
      </div>
      {!isTab && <h1 className={styles.title}>{title}</h1>}
      <div className={styles.actions}>
        <HeaderButton
          label="搜索"
          icon="ic_search"
          onTap={() => void appRouter.push(SearchRoute({ isAddMode, collectionId }))}
        />
        {mediaType === 'unknown' ? (
          <RescanButton state={state} />
        ) : (
          <FilterButton
            sheet={(confirm) => <FilterSheet state={state} onConfirm={confirm} />}
            onConfirm={() => state.applyFilters()}
          />
        )}
        <OrderButton
          orders={listSortOrders}
          current={sortKey}
          onChoose={(key) => inBackground(state.chooseOrder(key))}
        />
      </div>
    </header>
  );
});

/**
 * The tap only opens the dialog; rescanUnknown is handed over as its callback. No observer is
 * needed, since rendering reads nothing from the state.
 */
const RescanButton = ({ state }: { state: ListContentState }) => {
  const ask = () =>
    showCommonDialog(
      '是否要重新刮削全部未知数据？',
      () => inBackground(state.rescanUnknown()),
      '重新刮削',
    );
  return <HeaderButton label="重新刮削" icon={<Refresh />} onTap={ask} />;
};
