/*
 * Draws the heading of one half of the list from the shared state: count and total size for what
 * is completed, count and a switch for the rest.
 */
import { observer } from 'mobx-react-lite';
import { FileUtils } from '../../base/file-utils';
import type { DownloadListState, ListPart } from './download-list-state';
import styles from './download-management-page.module.css';

interface HeadingProps {
  part: ListPart;
  state: DownloadListState;
}

/** Over each half of the list: how much there is. */
export const ListHeading = observer(({ part, state }: HeadingProps) => {
  if (part === 'completed') {
    const size = state.completed.reduce((sum, { task }) => sum + task.downloadedBytes, 0);
    return (
      <h2 className={styles.heading}>
        已下载
        <small>
          {state.completed.length} 个 · {FileUtils.formatFileSize(size)}
        </small>
      </h2>
    );
  }
  // The label and switchAll() both go by isAnyUnderWay, so one running download among five is
  // enough for the button to offer, and do, a pause of all.
  return (
    <h2 className={styles.heading}>
      未完成
      <small>{state.unfinished.length} 个</small>
      {!state.isSelecting && (
        <button type="button" onClick={() => state.switchAll()}>
          {state.isAnyUnderWay ? '全部暂停' : '全部开始'}
        </button>
      )}
    </h2>
  );
});
