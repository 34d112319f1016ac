import { observer } from 'mobx-react-lite';
import ArrowBack from '~icons/ic/round-arrow-back-ios-new';
import Refresh from '~icons/ic/round-refresh';
import { appRouter } from '../../app/navigator';
import { inBackground } from '../../base/in-background';
import { SearchRoute } from '../../routes/routes';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { FilterButton } from '../../ui/lists/filter-button';
import { OrderButton } from '../../ui/lists/order-button';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { FilterSheet } from './filter-sheet';
import type { ListContentState } from './list-content-state';
import styles from './list-header.module.css';
import { listSortOrders } from './sort-orders';

export const ListHeader = observer(({ state }: { state: ListContentState }) => {
  const { isTab, args, displayed, sortKey } = state;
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
          <button
            type="button"
            className={styles.button}
            aria-label="返回"
            onClick={() => appRouter.pop()}
          >
            <ArrowBack fontSize="small" />
          </button>
        )}
      </div>
      {!isTab && <h1 className={styles.title}>{title}</h1>}
      <div className={styles.actions}>
        <button
          type="button"
          className={styles.button}
          aria-label="搜索"
          onClick={() => void appRouter.push(SearchRoute({ isAddMode, collectionId }))}
        >
          <AssetPicture name="assets/images/ic_search.png" size={24} />
        </button>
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

const RescanButton = ({ state }: { state: ListContentState }) => {
  const ask = () =>
    showCommonDialog(
      '是否要重新刮削全部未知数据？',
      () => inBackground(state.rescanUnknown()),
      '重新刮削',
    );
  return (
    <button type="button" className={styles.button} aria-label="重新刮削" onClick={ask}>
      <Refresh />
    </button>
  );
};
