/*
 * Draws one download as a button: poster, texts, progress, and at the end either a tick mark or
 * the sign of what a tap does. The row decides nothing itself: a tap goes to state.tap() and a
 * long press to state.startSelecting() with this download already ticked. actionOf() must
 * therefore follow the same order of cases as tap().
 */
import { observer } from 'mobx-react-lite';
import DownloadIcon from '~icons/ic/outline-file-download';
import PauseIcon from '~icons/ic/round-pause';
import PlayIcon from '~icons/ic/round-play-arrow';
import RetryIcon from '~icons/ic/round-refresh';
import { DownloadStatus } from '../../database/downloads/download-task-entity';
import { onLongPress } from '../../ui/long-press';
import { PosterImageWidget } from '../../ui/pictures/poster-image-widget';
import { SelectionMark } from '../../ui/selection-mark';
import type { Download } from '../download';
import { episodeText, sizeText, stateText } from '../download-texts';
import type { DownloadListState } from './download-list-state';
import styles from './download-management-page.module.css';

interface RowProps {
  download: Download;
  state: DownloadListState;
}

export const DownloadRow = observer(({ download, state }: RowProps) => {
  const { task, isCompleted } = download;
  // Undefined until the library rows are loaded, and also when the title has none; the row is then
  // drawn without a poster path, as its texts come from the task.
  const media = state.media.get(task.mediaPath);
  const episode = episodeText(task);
  // The failed mark is undefined rather than false, because React would write false out as a text
  // and the attribute would still be there. A share of 0.25 fills 25% of the track.
  return (
    <button
      type="button"
      className={styles.row}
      data-failed={task.status === DownloadStatus.failed || undefined}
      onClick={() => state.tap(download)}
      {...onLongPress(() => state.startSelecting(download))}
    >
      <span className={styles.poster}>
        <PosterImageWidget posterPath={media?.posterPath} posterSrc={media?.posterSrc} />
      </span>
      <span className={styles.texts}>
        <span className={styles.name}>{task.mediaTitle}</span>
        {episode && <span className={styles.line}>{episode}</span>}
        {!isCompleted && (
          <span
            className={styles.track}
            style={{ backgroundSize: `${100 * download.share}% 100%, auto` }}
          />
        )}
        <span className={styles.line}>
          {!isCompleted && <em>{stateText(download)}</em>}
          {!task.error && <span>{sizeText(download)}</span>}
        </span>
      </span>
      {state.isSelecting ? (
        <SelectionMark isSelected={state.marked.items.has(download)} />
      ) : (
        <Action download={download} />
      )}
    </button>
  );
});

/** What a tap on the row does. */
const Action = observer(({ download }: { download: Download }) => {
  const [label, icon] = actionOf(download);
  return (
    <span className={styles.sign} role="img" aria-label={label}>
      {icon}
    </span>
  );
});

const actions = {
  play: ['播放', <PlayIcon key="icon" />],
  pause: ['暂停', <PauseIcon key="icon" />],
  resume: ['继续下载', <DownloadIcon key="icon" />],
  retry: ['重试', <RetryIcon key="icon" />],
} as const;

function actionOf({ isCompleted, isUnderWay, task }: Download) {
  // Completed wins over everything else, as in tap().
  if (isCompleted) return actions.play;
  if (isUnderWay) return actions.pause;
  // Whatever is neither completed, under way nor paused gets the retry sign, not just a failed
  // task. For tap() the two signs are one case: both lead to manager.resume().
  return task.status === DownloadStatus.paused ? actions.resume : actions.retry;
}
