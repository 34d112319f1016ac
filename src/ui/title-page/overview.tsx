import { type RefObject, useEffect, useRef, useState } from 'react';
import styles from './overview.module.css';
import { TitleSection } from './title-page';

const LINES = 4;

interface OverviewProps {
  text: string;
  isExpanded: boolean;
  onToggle: () => void;
}

/** Four lines of the plot, or all of them. */
export function Overview({ text, isExpanded, onToggle }: OverviewProps) {
  const paragraph = useRef<HTMLParagraphElement>(null);
  const isLong = useIsCut(paragraph, text);
  if (text === '') return null;
  return (
    <TitleSection title="剧情介绍">
      <button
        type="button"
        className={styles.overview}
        onClick={onToggle}
        data-expanded={isExpanded || undefined}
      >
        <p ref={paragraph}>{text}</p>
        {isLong && <span>{isExpanded ? '收起' : '展开'}</span>}
      </button>
    </TitleSection>
  );
}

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
