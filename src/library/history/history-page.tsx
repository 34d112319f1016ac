/*
 * Shows what was played, and lets the user delete entries singly, in a selection or all at once,
 * each time after a question. Holding a row starts the selection with it. While selecting, a tap
 * marks a row and a hold asks to delete just that one. Title, header buttons, rows and bottom bar
 * all read the same HistoryState, which is loaded on opening, on return to the page and after
 * reported changes.
 */
import { when } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import Film from '~icons/ic/outline-movie';
import HistoryIcon from '~icons/ic/round-history';
import { AppEventBus, ScraperMediaHistoryUpdatedEvent } from '../../app/events';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { Gathered } from '../../base/gathered';
import { inBackground } from '../../base/in-background';
import { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import {
  getMediaName,
  historyQuestionTitle,
  unknownFileName,
} from '../../database/library/title-names';
import { VelmoraPlayer } from '../../player/velmora-player';
import { HistoryRoute, MediaDetailRoute } from '../../routes/routes';
import { BottomBar } from '../../ui/bottom-bar';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { EmptyNote } from '../../ui/empty-note';
import { HeaderText } from '../../ui/header-button';
import { ListFrame } from '../../ui/lists/list-frame';
import { LongList } from '../../ui/lists/long-list';
import { PlayedRow } from '../../ui/lists/played-row';
import { Page } from '../../ui/page';
import { FileName } from '../../ui/pictures/file-name';
import { BackdropImageWidget } from '../../ui/pictures/poster-image-widget';
import { SelectionMark } from '../../ui/selection-mark';
import { Spinner } from '../../ui/spinner';
import styles from './history-page.module.css';
import { type HistoryEntry, HistoryState } from './history-state';
import { ageText, progressText, watchedShare } from './history-texts';

const ROW_HEIGHT = 106;
/** Between two readings while a film runs or many entries are deleted, in milliseconds. */
const REST = 1000;

/**
 * The bottom bar needs at least one marked entry, so it goes away when the last mark is removed,
 * even though selecting goes on.
 */
const HistoryView = observer(({ state }: { state: HistoryState }) => (
  <Page title={<Title state={state} />} actions={<Actions state={state} />}>
    <Entries state={state} />
    {state.isSelecting && state.selected.size > 0 && (
      <BottomBar>
        <span>已选择 {state.selected.size} 项</span>
        <button type="button" className={styles.act} onClick={() => askToDeleteSelected(state)}>
          删除
        </button>
      </BottomBar>
    )}
  </Page>
));

/**
 * An observer of its own, so a changed count redraws the title without the whole page.
 */
const Title = observer(({ state }: { state: HistoryState }) =>
  state.isSelecting ? `已选择 ${state.selected.size} 项` : '播放历史',
);

const Actions = observer(({ state }: { state: HistoryState }) => {
  if (state.isSelecting) {
    return (
      <>
        <HeaderText onTap={() => state.selectAll()}>全选</HeaderText>
        <HeaderText onTap={() => state.stopSelecting()}>取消</HeaderText>
      </>
    );
  }
  // With no entries there is nothing to clear, so the button is left out.
  if (state.entries.length === 0) return null;
  return <HeaderText onTap={() => askToClear(state)}>清除历史</HeaderText>;
});

const Entries = observer(({ state }: { state: HistoryState }) => {
  const list = useRef<HTMLDivElement>(null);
  const { entries } = state;
  // Comes before the check for an empty list; otherwise the page would say that there is no
  // history while it is still being read.
  if (state.isLoading) {
    return (
      <EmptyNote>
        <Spinner />
      </EmptyNote>
    );
  }
  if (entries.length === 0) return <EmptyNote icon={<HistoryIcon />}>暂无播放历史</EmptyNote>;
  // The refresh answers true as soon as load() has settled without an error, whether or not
  // anything has changed.
  return (
    <ListFrame list={list} onRefresh={() => state.load().then(() => true)}>
      <LongList
        items={entries}
        itemSize={ROW_HEIGHT}
        draw={(entry) => <Entry {...{ entry, state }} />}
      />
      <div className={styles.end} />
    </ListFrame>
  );
});

const Entry = observer(({ entry, state }: { entry: HistoryEntry; state: HistoryState }) => {
  const { history, media } = entry;
  // The path identifies an entry for marking as well as for deleting.
  const { mediaPath } = history;
  // The mode is read at the time of the tap, so the same row opens or gets marked depending on the
  // state at that moment.
  const tap = () => (state.isSelecting ? state.toggle(mediaPath) : open(entry));
  const hold = () =>
    state.isSelecting ? askToDelete(entry, state) : state.startSelecting(mediaPath);
  // The age is worked out from the clock at each draw. It does not move on by itself while nothing
  // redraws the row.
  return (
    <PlayedRow
      picture={<Scene media={media} />}
      share={watchedShare(history)}
      title={getMediaName(media)}
      line={progressText(history, media)}
      age={ageText(history.watchedAt, Date.now())}
      onTap={tap}
      onHold={hold}
    >
      {state.isSelecting && <SelectionMark isSelected={state.selected.has(mediaPath)} />}
    </PlayedRow>
  );
});

const Scene = ({ media }: { media: ScraperMediaEntity }) => {
  const { backdropPath, backdropSrc } = media;
  const fileName = unknownFileName(media);
  // The backdrop comes first, then the file name where unknownFileName gives one, and the film
  // icon when there is neither.
  if (backdropSrc) return <BackdropImageWidget {...{ backdropPath, backdropSrc }} />;
  return fileName ? <FileName>{fileName}</FileName> : <Film />;
};

/** A film goes on at once; a series shows its episodes. */
function open({ media }: HistoryEntry): void {
  // Every type other than 'movie', null included, opens the detail page.
  if (media.mediaType === 'movie') {
    inBackground(locator.get(VelmoraPlayer).playScraperMedia(media));
  } else void appRouter.push(MediaDetailRoute({ mediaEntity: media }));
}

/**
 * Deletes this one entry by its path and leaves the other marked ones alone, even when asked
 * during a selection.
 */
function askToDelete({ history, media }: HistoryEntry, state: HistoryState): void {
  const name = historyQuestionTitle(media, history.mediaPath);
  showCommonDialog(
    `确定要删除《${name}》的播放记录吗？`,
    () => inBackground(state.delete(history.mediaPath)),
    '删除播放记录',
  );
}

/**
 * The number in the question is the one at the time of asking.
 */
function askToDeleteSelected(state: HistoryState): void {
  showCommonDialog(
    `确定要删除选中的 ${state.selected.size} 条播放记录吗？`,
    () => inBackground(state.deleteSelected()),
    '删除播放记录',
  );
}

function askToClear(state: HistoryState): void {
  showCommonDialog(
    '确定要清空所有播放记录吗？此操作不可恢复。',
    () => inBackground(state.clear()),
    '清空所有播放记录',
  );
}

export const HistoryPage = definePage(HistoryRoute, {
  createState({ scope, drawWhen, onUncovered }) {
    const state = new HistoryState(locator.get(DatabaseRepository), scope);
    // The promise is not handed to drawWhen, because the page is to be drawn as soon as isLoading
    // turns false, which can be before the load has finished.
    inBackground(state.load());
    // The latest come first; the page need not wait for the others.
    drawWhen(when(() => !state.isLoading));
    // Something may have been played on the page above, so the entries are read again on return.
    onUncovered(() => inBackground(state.load()));
    // The player covers the page without a route of its own.
    const changes = new Gathered(() => state.load(), REST, scope);
    // An event only requests a reading and does not start load() itself, so that many events in a
    // row do not each cause one. The subscription belongs to the page's scope.
    scope.add(
      locator.get(AppEventBus).on(ScraperMediaHistoryUpdatedEvent, () => changes.request()),
    );
    return state;
  },
  view: HistoryView,
});
