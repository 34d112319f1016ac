import { observer } from 'mobx-react-lite';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { getOverview } from './detail-texts';
import pageStyles from './media-detail-page.module.css';
import type { MediaDetailState } from './media-detail-state';
import styles from './overview.module.css';

const LINES = 4;

/** Four lines of the plot, or all of them. */
export const Overview = observer(({ state }: { state: MediaDetailState }) => {
  const { isOverviewExpanded, toggleOverview } = state;
  const text = getOverview(state.media, state.title.mediaInfo);
  const paragraph = useRef<HTMLParagraphElement>(null);
  const isLong = useIsCut(paragraph, text);
  if (text === '') return null;
  return (
    <section className={pageStyles.section}>
      <h2>剧情介绍</h2>
      <button
        type="button"
        className={styles.overview}
        onClick={toggleOverview}
        data-expanded={isOverviewExpanded || undefined}
      >
        <p ref={paragraph}>{text}</p>
        {isLong && <span>{isOverviewExpanded ? '收起' : '展开'}</span>}
      </button>
    </section>
  );
});

/** Whether the text has more lines than are shown of it at first. */
function useIsCut(paragraph: RefObject<HTMLElement | null>, text: string): boolean {
  const [isCut, setIsCut] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text in the same frame is measured anew
  useEffect(() => {
    const element = paragraph.current;
    if (!element) return;
    const watcher = new ResizeObserver(() => {
      const lineHeight = Number.parseFloat(getComputedStyle(element).lineHeight);
      setIsCut(element.scrollHeight > lineHeight * LINES + 1);
    });
    watcher.observe(element);
    return () => watcher.disconnect();
  }, [text]);
  return isCut;
}
