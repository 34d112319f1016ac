import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { Virtualizer } from 'virtua';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { DownloadManagementRoute, MediaDownloadRoute } from '../../routes/routes';
import { GradientButton } from '../../ui/gradient-button';
import { DraggableScrollbar } from '../../ui/lists/draggable-scrollbar';
import { PageHeader } from '../../ui/page-header';
import { CachedImageWidget } from '../../ui/pictures/cached-image-widget';
import { PosterImageWidget } from '../../ui/pictures/poster-image-widget';
import { SelectionMark } from '../../ui/selection-mark';
import { downloadTitle } from '../download-files';
import { DownloadManager } from '../download-manager';
import { numberedName, sizeText, stateText } from '../download-texts';
import { type Choice, DownloadChoiceState } from './download-choice-state';
import styles from './media-download-page.module.css';

/** As in the style sheet. */
const ROW_HEIGHT = 84;

const DownloadChoiceView = observer(({ state }: { state: DownloadChoiceState }) => {
  const list = useRef<HTMLDivElement>(null);
  return (
    <div className={styles.page}>
      <PageHeader title="下载" onBack={() => appRouter.pop()}>
        <button
          type="button"
          className={styles.action}
          onClick={() => void appRouter.push(DownloadManagementRoute())}
        >
          我的下载
        </button>
      </PageHeader>
      <Title state={state} />
      <div className={styles.frame}>
        <div ref={list} className={styles.list}>
          <Virtualizer data={state.choices} itemSize={ROW_HEIGHT}>
            {(choice) => <ChoiceRow key={choice.key} choice={choice} state={state} />}
          </Virtualizer>
        </div>
        <DraggableScrollbar list={list} />
      </div>
      <Bar state={state} />
    </div>
  );
});

const Title = ({ state }: { state: DownloadChoiceState }) => {
  const { media, episodes, seasonNumber } = state.wanted;
  const season = seasonNumber ? `第${seasonNumber}季 · ` : '';
  return (
    <div className={styles.title}>
      <span className={styles.poster}>
        <PosterImageWidget
          posterPath={media.posterPath}
          posterSrc={media.posterSrc}
          borderRadius={6}
        />
      </span>
      <div>
        <h2>{downloadTitle(media)}</h2>
        <p>{episodes.length > 0 ? `${season}共 ${episodes.length} 集` : media.originFileName}</p>
      </div>
    </div>
  );
};

interface RowProps {
  choice: Choice;
  state: DownloadChoiceState;
}

const ChoiceRow = observer(({ choice, state }: RowProps) => {
  const { episode, key } = choice;
  const { media } = state.wanted;
  const download = state.known.get(key);
  const isOpen = !download?.isCompleted && !download?.isUnderWay;
  const picture = episode ? episode.stillPathSrc : media.backdropSrc;
  const name = episode
    ? numberedName(episode.episodeNumber ?? 0, episode.name)
    : downloadTitle(media);
  return (
    <button
      type="button"
      className={styles.row}
      disabled={!isOpen}
      onClick={() => state.marked.toggle(choice)}
    >
      <span className={styles.picture}>
        <CachedImageWidget
          imageUrl={picture}
          borderRadius={8}
          defaultAsset="assets/images/ep_image.png"
        />
      </span>
      <span className={styles.texts}>
        <span>{name}</span>
        {download && (
          <small>
            {stateText(download)} {sizeText(download)}
          </small>
        )}
      </span>
      {isOpen && <SelectionMark isSelected={state.marked.items.has(choice)} />}
    </button>
  );
});

const Bar = observer(({ state }: { state: DownloadChoiceState }) => {
  const { marked, open, choices } = state;
  const { size } = marked.items;
  const isAll = size === open.length;
  return (
    <footer className={styles.bar}>
      {choices.length > 1 && open.length > 0 && (
        <button type="button" className={styles.all} onClick={() => marked.set(isAll ? [] : open)}>
          {isAll ? '取消全选' : '全选'}
        </button>
      )}
      <GradientButton
        width="100%"
        borderRadius={24}
        isSelected={size > 0}
        onClick={size > 0 ? () => state.start() : undefined}
      >
        {size > 0 && choices.length > 1 ? `下载（${size}）` : '下载'}
      </GradientButton>
    </footer>
  );
});

export const MediaDownloadPage = definePage(MediaDownloadRoute, {
  createState({ args }) {
    const state = new DownloadChoiceState(locator.get(DownloadManager), args);
    inBackground(state.load());
    return state;
  },
  view: DownloadChoiceView,
});
