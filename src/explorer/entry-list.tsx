/*
 * Draws the entries of the open folder as a long list of equally high rows, and tells the state
 * which rows are in view and how far the list is scrolled. The state keeps that place, and the
 * list goes back to it when the path changes. Layout effects run before the others, so the place
 * is restored before the visible rows are told.
 */
import { observer } from 'mobx-react-lite';
import { useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import type { SourceEntry } from '../sources/source-driver';
import { EmptyNote } from '../ui/empty-note';
import { ListFrame } from '../ui/lists/list-frame';
import { LongList } from '../ui/lists/long-list';
import { Spinner } from '../ui/spinner';
import styles from './entry-list.module.css';
import { EntryRow } from './entry-row';
import type { FileExplorerState } from './file-explorer-state';

/** As in the style sheet. */
const ROW_HEIGHT = 68;

export const EntryList = observer(({ state }: { state: FileExplorerState }) => {
  const list = useRef<HTMLDivElement>(null);
  // The scroll position last read from the list; comparing with it spares a needless write to
  // scrollTop.
  const place = useRef(0);
  const { entries, prefix, cubit } = state;

  // These three are read only for the dependencies below: a new value in one gives the list a new
  // draw function.
  const { target } = cubit;
  const { readings } = state.captions;
  const { marks } = state.selection;
  // biome-ignore lint/correctness/useExhaustiveDependencies: all that makes rows look different
  const row = useCallback(
    (entry: SourceEntry) => (
      <EntryRow
        {...{ entry, state }}
        caption={state.captions.of(state.keyOf(entry))}
        isEntering={cubit.isEntering(entry.id)}
        isSelected={state.isSelecting && state.isSelected(entry)}
      />
    ),
    [state, prefix, target, readings, marks],
  );

  function tellVisibleRows(): void {
    const { scrollTop, clientHeight } = list.current!;
    place.current = scrollTop;
    state.keepPlace(scrollTop);
    // With 68 pixels a row, a scrollTop of 150 and a height of 600 give rows 2 to 11.
    // Overscrolling can make scrollTop negative, hence the zero.
    const first = Math.max(0, Math.floor(scrollTop / ROW_HEIGHT));
    state.showRows(first, Math.floor((scrollTop + clientHeight) / ROW_HEIGHT));
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new folder begins where it was left
  useLayoutEffect(() => {
    // Even where nothing moves, the browser would lay out the whole page here.
    if (state.place !== place.current) list.current!.scrollTop = state.place;
  }, [cubit.path]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows, or keys at last
  useEffect(tellVisibleRows, [entries, prefix]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it looks at the list as it is then
  useEffect(() => {
    // A taller list shows more rows without any scrolling.
    const resizing = new ResizeObserver(tellVisibleRows);
    resizing.observe(list.current!);
    return () => resizing.disconnect();
  }, []);

  return (
    <ListFrame list={list} onRefresh={() => cubit.loadFiles()} onScroll={tellVisibleRows}>
      <LongList
        items={entries}
        itemSize={ROW_HEIGHT}
        draw={row}
        arrangement={cubit.listing.order}
      />
      {entries.length === 0 && !cubit.hasMore && <EmptyNote>没有可显示的文件</EmptyNote>}
      <Footer state={state} />
    </ListFrame>
  );
});

const Footer = observer(({ state: { cubit } }: { state: FileExplorerState }) => {
  // Asked before hasMore, so a lost page shows the retry button and not the spinner.
  if (cubit.hasLostPage) {
    return (
      <button type="button" className={styles.footer} onClick={() => void cubit.loadMore()}>
        加载失败，请重试
      </button>
    );
  }
  return cubit.hasMore ? (
    <div className={styles.footer}>
      <Spinner size={22} />
    </div>
  ) : null;
});
