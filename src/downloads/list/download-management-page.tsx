/*
 * Shows the user's downloads in up to two halves and lets them be ticked and removed together.
 * createState() makes one DownloadListState from the located services and starts its load(). The
 * parts of the view are observers of that state and call its methods, so they pass nothing to each
 * other. While the user is selecting, the header action and the bottom bar change, and the back
 * handler ends the selection.
 */
import { observer } from 'mobx-react-lite';
import { Fragment, useRef } from 'react';
import DownloadIcon from '~icons/ic/outline-file-download';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { DatabaseRepository } from '../../database/database-repository';
import { VelmoraPlayer } from '../../player/velmora-player';
import { DownloadManagementRoute, LoadingRoute } from '../../routes/routes';
import { BottomBar } from '../../ui/bottom-bar';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { EmptyNote } from '../../ui/empty-note';
import { GradientButton } from '../../ui/gradient-button';
import { HeaderText } from '../../ui/header-button';
import { ListFrame } from '../../ui/lists/list-frame';
import { LongList } from '../../ui/lists/long-list';
import { Page } from '../../ui/page';
import { Spinner } from '../../ui/spinner';
import { DownloadManager } from '../download-manager';
import { DownloadListState } from './download-list-state';
import styles from './download-management-page.module.css';
import { DownloadRow } from './download-row';
import { ListHeading } from './list-heading';

/** As in the style sheet. */
const ROW_HEIGHT = 100;
const HEADING = 44;

/**
 * The two bars share one place: SelectionBar goes first, so on a first page the way home is hidden
 * until selecting ends. That button replaces all entries, since there is no page below to return
 * to.
 */
const DownloadsView = observer(({ state }: { state: DownloadListState }) => (
  <Page
    title="我的下载"
    onBack={state.isFirstPage ? null : undefined}
    actions={<Actions state={state} />}
  >
    <Downloads state={state} />
    {state.isSelecting ? (
      <SelectionBar state={state} />
    ) : (
      state.isFirstPage && (
        <BottomBar>
          <GradientButton width="100%" onClick={() => void appRouter.replaceAll(LoadingRoute())}>
            返回首页
          </GradientButton>
        </BottomBar>
      )
    )}
  </Page>
));

const Actions = observer(({ state }: { state: DownloadListState }) => {
  // With no downloads there is nothing to tick, so the header stays empty.
  if (state.downloads.length === 0) return null;
  return state.isSelecting ? (
    <HeaderText onTap={() => state.stopSelecting()}>取消</HeaderText>
  ) : (
    <HeaderText onTap={() => state.startSelecting()}>管理</HeaderText>
  );
});

const Downloads = observer(({ state }: { state: DownloadListState }) => {
  const list = useRef<HTMLDivElement>(null);
  // Must come before the test for an empty list, or a user with downloads could read that there
  // are none while they are still being loaded. load() clears the flag after a failure too, so the
  // spinner ends either way.
  if (state.isLoading) {
    return (
      <EmptyNote>
        <Spinner />
      </EmptyNote>
    );
  }
  if (state.parts.length === 0) {
    return (
      <EmptyNote icon={<DownloadIcon />}>
        还没有下载的影片
        <small>在影片页面的更多菜单里选择“下载”，没有网络也能观看</small>
      </EmptyNote>
    );
  }
  // Each LongList has to know how far down the shared scroll area its first row lies. The first
  // half starts below its own heading, at 44. After a first half of 3 rows the second starts at 44
  // + 44 + 3 * 100 = 388. A changed height in the style sheet must be changed in the constants as
  // well.
  return (
    <ListFrame list={list}>
      {state.parts.map((part, index) => (
        <Fragment key={part}>
          <ListHeading {...{ part, state }} />
          <LongList
            items={state[part]}
            itemSize={ROW_HEIGHT}
            startMargin={HEADING + (index && HEADING + state[state.parts[0]!].length * ROW_HEIGHT)}
            draw={(download) => <DownloadRow {...{ download, state }} />}
          />
        </Fragment>
      ))}
      <div className={styles.end} />
    </ListFrame>
  );
});

const SelectionBar = observer(({ state }: { state: DownloadListState }) => {
  const { size } = state.marked.items;
  // Compares counts, not items, which relies on the marks being taken from this same list.
  const isAll = size === state.downloads.length;
  return (
    <BottomBar>
      <button
        type="button"
        className={styles.all}
        onClick={() => state.marked.set(isAll ? [] : state.downloads)}
      >
        {isAll ? '取消全选' : '全选'}
      </button>
      <button
        type="button"
        className={styles.remove}
        disabled={size === 0}
        onClick={() => askToRemove(state)}
      >
        {size > 0 ? `删除（${size}）` : '删除'}
      </button>
    </BottomBar>
  );
});

function askToRemove(state: DownloadListState): void {
  // The count in the question is fixed here, while removeMarked() reads the marks when it runs. If
  // removal fails, it shows a toast and leaves the marks, so the user can try again.
  showCommonDialog(
    `确定要删除选中的 ${state.marked.items.size} 个下载吗？手机上的文件会一并删除。`,
    () => inBackground(state.removeMarked()),
    '删除下载',
  );
}

export const DownloadManagementPage = definePage(DownloadManagementRoute, {
  createState({ drawWhen, onBack }) {
    const state = new DownloadListState(
      {
        manager: locator.get(DownloadManager),
        repository: locator.get(DatabaseRepository),
        player: locator.get(VelmoraPlayer),
      },
      appRouter.entries.length === 1,
    );
    drawWhen(state.load());
    onBack(() => {
      // Has to be read before stopSelecting(), which sets it to false; read afterwards, the
      // handler would return false even when it had just ended a selection.
      const { isSelecting } = state;
      state.stopSelecting();
      return isSelecting;
    });
    return state;
  },
  view: DownloadsView,
});
