/*
 * Shows what of a title can be downloaded: a film as one picture, a season as a long list of
 * episodes to tick. The page makes one DownloadChoiceState and hands it to every part. Rows change
 * its marks, the bar at the bottom reads them and starts the download, and the progress texts
 * follow the manager's downloads. The parts that read changing values are observers, so progress
 * does not redraw the whole page.
 */
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { DownloadManagementRoute, MediaDownloadRoute } from '../../routes/routes';
import { BottomBar } from '../../ui/bottom-bar';
import { GradientButton } from '../../ui/gradient-button';
import { HeaderText } from '../../ui/header-button';
import { ListFrame } from '../../ui/lists/list-frame';
import { LongList } from '../../ui/lists/long-list';
import { Page } from '../../ui/page';
import { CachedImageWidget } from '../../ui/pictures/cached-image-widget';
import { BackdropImageWidget, PosterImageWidget } from '../../ui/pictures/poster-image-widget';
import { SelectionMark } from '../../ui/selection-mark';
import type { Download } from '../download';
import { downloadTitle } from '../download-files';
import { DownloadManager } from '../download-manager';
import { numberedName, sizeText, stateText } from '../download-texts';
import { type DownloadChoice, DownloadChoiceState } from './download-choice-state';
import styles from './media-download-page.module.css';

/** As in the style sheet. */
const ROW_HEIGHT = 84;

/**
 * This needs no observer: whether the title is a film follows from the route's arguments and stays
 * the same while the page is open.
 */
const DownloadChoiceView = ({ state }: { state: DownloadChoiceState }) => (
  <Page title="下载" actions={<HeaderText onTap={openDownloads}>我的下载</HeaderText>}>
    {state.isFilm ? (
      <Film state={state} />
    ) : (
      <>
        <SeasonTitle state={state} />
        <Episodes state={state} />
      </>
    )}
    <Bar state={state} />
  </Page>
);

const openDownloads = () => void appRouter.push(DownloadManagementRoute());

/**
 * A season that is null or 0 is left out of the line. Season 2 with 8 episodes gives "第2季 · 共 8
 * 集", without a season it is "共 8 集".
 */
const SeasonTitle = ({ state }: { state: DownloadChoiceState }) => {
  const { media, episodes, seasonNumber } = state.wanted;
  const season = seasonNumber ? `第${seasonNumber}季 · ` : '';
  return (
    <div className={styles.title}>
      <span className={styles.poster}>
        <PosterImageWidget posterPath={media.posterPath} posterSrc={media.posterSrc} />
      </span>
      <div>
        <h2>{downloadTitle(media)}</h2>
        <p>{`${season}共 ${episodes.length} 集`}</p>
      </div>
    </div>
  );
};

/**
 * The frame and the list are given the same fixed choices throughout; each row observes its own
 * download and mark. The list reckons with rows of ROW_HEIGHT, so a change of their height has to
 * be made in both places.
 */
const Episodes = ({ state }: { state: DownloadChoiceState }) => {
  const list = useRef<HTMLDivElement>(null);
  return (
    <ListFrame list={list}>
      <LongList
        items={state.choices}
        itemSize={ROW_HEIGHT}
        draw={(choice) => <EpisodeRow {...{ choice, state }} />}
      />
    </ListFrame>
  );
};

/** There is nothing to choose from. */
const Film = observer(({ state }: { state: DownloadChoiceState }) => {
  const { media } = state.wanted;
  // A film has exactly one choice, so the first is there. The download is undefined until the film
  // has been handed to the manager, and then no progress is drawn.
  const download = state.known.get(state.choices[0]!.key);
  return (
    <div className={styles.film}>
      <span className={styles.backdrop}>
        <BackdropImageWidget backdropPath={media.backdropPath} backdropSrc={media.backdropSrc} />
      </span>
      <h2>{downloadTitle(media)}</h2>
      <p>{media.originFileName}</p>
      {download && <Progress download={download} />}
    </div>
  );
});

/**
 * After an error the size is left out and only the state is told.
 */
const Progress = observer(({ download }: { download: Download }) => (
  <small className={styles.progress}>
    <span>{stateText(download)}</span>
    {!download.task.error && sizeText(download)}
  </small>
));

interface RowProps {
  choice: DownloadChoice;
  state: DownloadChoiceState;
}

const EpisodeRow = observer(({ choice, state }: RowProps) => {
  const { episodeNumber, episodeName } = choice.task;
  const download = state.known.get(choice.key);
  // A row whose file is completed or under way is disabled and loses its selection mark, but still
  // shows its progress. When its download stops being either, it can be ticked again.
  const isOpen = state.open.has(choice);
  return (
    <button
      type="button"
      className={styles.row}
      disabled={!isOpen}
      onClick={() => state.marked.toggle(choice)}
    >
      <span className={styles.picture}>
        <CachedImageWidget
          imageUrl={choice.picture}
          borderRadius={8}
          defaultAsset="assets/images/ep_image.png"
        />
      </span>
      <span className={styles.texts}>
        <span>{numberedName(episodeNumber, episodeName)}</span>
        {download && <Progress download={download} />}
      </span>
      {isOpen && <SelectionMark isSelected={state.marked.items.has(choice)} />}
    </button>
  );
});

/**
 * The main button has three forms: with nothing open it leads to the downloads, with open files
 * but no marks it has no action, and with marks it starts them. The number is shown for episodes
 * only, as a film is a single file.
 */
const Bar = observer(({ state }: { state: DownloadChoiceState }) => {
  const { marked, open, isFilm } = state;
  const { size } = marked.items;
  // Comparing counts is enough because marks are made from open choices. Of 12 episodes with 2
  // already downloaded 10 are open, so 10 marks turn the button into the one that clears them.
  const isAll = size === open.size;
  return (
    <BottomBar>
      {!isFilm && open.size > 0 && (
        <button type="button" className={styles.all} onClick={() => marked.set(isAll ? [] : open)}>
          {isAll ? '取消全选' : '全选'}
        </button>
      )}
      {open.size > 0 ? (
        <GradientButton
          width="100%"
          isSelected={size > 0}
          onClick={size > 0 ? () => state.start() : undefined}
        >
          {size > 0 && !isFilm ? `下载（${size}）` : '下载'}
        </GradientButton>
      ) : (
        <GradientButton width="100%" onClick={openDownloads}>
          查看我的下载
        </GradientButton>
      )}
    </BottomBar>
  );
});

export const MediaDownloadPage = definePage(MediaDownloadRoute, {
  // Loading is not awaited, so the page appears before the manager is ready. A film is marked only
  // when loading ends, and until then its download button does nothing.
  createState({ args }) {
    const state = new DownloadChoiceState(locator.get(DownloadManager), args);
    inBackground(state.load());
    return state;
  },
  view: DownloadChoiceView,
});
