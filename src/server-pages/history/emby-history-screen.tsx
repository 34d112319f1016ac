/*
 * Draws the playback history of one server as a list of rows that open an item on tap and offer to
 * delete its record on hold. The state loads itself when it is created, and the view follows its
 * observable fields from spinner to failure note, empty note or list. Deleting goes through a
 * confirmation first, and the row vanishes when the state drops the item.
 */
import { observer } from 'mobx-react-lite';
import Film from '~icons/ic/outline-movie';
import HistoryIcon from '~icons/ic/round-history';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import type { EmbyItem } from '../../media-servers/emby-item';
import { EmbyRepositoryImpl } from '../../media-servers/emby-repository-impl';
import { EmbyHistoryRoute } from '../../routes/routes';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { EmptyNote } from '../../ui/empty-note';
import { PlayedRow } from '../../ui/lists/played-row';
import { Page } from '../../ui/page';
import { CachedImageWidget } from '../../ui/pictures/cached-image-widget';
import { RetryNote } from '../../ui/retry-note';
import { Spinner } from '../../ui/spinner';
import { openItem } from '../server-cards';
import { watchedShare } from '../server-items';
import styles from './emby-history-screen.module.css';
import { ServerHistoryState } from './server-history-state';
import { nameOf, timeText, titleOf } from './server-history-texts';

interface HistoryProps {
  state: ServerHistoryState;
}

const EmbyHistoryView = observer(({ state }: HistoryProps) => (
  <Page title="Emby 播放历史">
    <Entries state={state} />
  </Page>
));

const Entries = observer(({ state }: HistoryProps) => {
  if (state.isLoading) {
    return (
      <EmptyNote>
        <Spinner />
      </EmptyNote>
    );
  }
  // The promise can be dropped, since load catches its own errors and puts them into failure,
  // which brings this note back.
  if (state.failure) return <RetryNote text={state.failure} onRetry={() => void state.load()} />;
  // Must come after the two checks above: items is empty while loading and after a failed first
  // load, and would wrongly read as no history.
  if (state.items.length === 0) return <EmptyNote icon={<HistoryIcon />}>暂无播放历史</EmptyNote>;
  return (
    <div className={styles.list}>
      {state.items.map((item) => (
        <Entry key={item.Id} item={item} state={state} />
      ))}
    </div>
  );
});

const Entry = ({ item, state }: HistoryProps & { item: EmbyItem }) => {
  const { servers, connection } = state;
  // Without a tag there is no primary image, so the film icon is drawn and the picture made below
  // goes unused.
  const tag = item.ImageTags?.Primary;
  const picture = servers.itemImage(connection, item.Id, tag);
  return (
    <PlayedRow
      picture={
        tag ? <CachedImageWidget imageUrl={picture.url} httpHeaders={picture.headers} /> : <Film />
      }
      share={watchedShare(item)}
      title={titleOf(item)}
      age={timeText(item, Date.now())}
      onTap={() => openItem(connection, item.Id)}
      onHold={() => askToDelete(item, state)}
    />
  );
};

/**
 * The request runs from the dialog's callback, not from the hold itself. A failure is shown as a
 * toast by the state, so nothing is handled here.
 */
function askToDelete(item: EmbyItem, state: ServerHistoryState): void {
  showCommonDialog(
    `确定要删除《${nameOf(item)}》的播放记录吗？`,
    () => inBackground(state.delete(item)),
    '删除播放记录',
    { confirmText: '删除', confirmTextColor: 'var(--error)' },
  );
}

export const EmbyHistoryScreen = definePage(EmbyHistoryRoute, {
  createState: ({ args, scope }) =>
    new ServerHistoryState(locator.get(EmbyRepositoryImpl), args.connection, scope),
  view: EmbyHistoryView,
});
