import type { ReactNode } from 'react';
import ChevronIcon from '~icons/ic/round-chevron-right';
import { AssetPicture } from '../pictures/asset-picture';
import { SelectionMark } from '../selection-mark';
import { sideways } from '../sideways';
import styles from './section-row.module.css';

interface SectionRowProps {
  title: string;
  icon?: string;
  /** What the way to all of it says, and where it leads. */
  all?: { readonly text: string; readonly open: () => void };
  /** The section can be chosen, by a tap anywhere on its heading. */
  choice?: { readonly isChosen: boolean; readonly toggle: () => void };
  /** The height that it is taken to have until it comes into sight. */
  height: number;
  children: ReactNode;
}

/** A section of an overview: its title, the way to all of it, and cards that move sideways. */
export const SectionRow = ({ title, icon, all, choice, height, children }: SectionRowProps) => (
  <section className={styles.section} style={{ containIntrinsicHeight: `auto ${height}px` }}>
    {choice ? (
      <button
        type="button"
        role="checkbox"
        aria-checked={choice.isChosen}
        className={styles.choice}
        onClick={choice.toggle}
      >
        <SelectionMark isSelected={choice.isChosen} />
        <span className={styles.title}>{title}</span>
      </button>
    ) : (
      <div className={styles.head}>
        {icon && <AssetPicture name={icon} size={22} />}
        <h2 className={styles.title}>{title}</h2>
        {all && (
          <button type="button" onClick={all.open}>
            {all.text}
            <ChevronIcon className={styles.chevron} />
          </button>
        )}
      </div>
    )}
    <div className={styles.cards} ref={watchWidth} {...sideways}>
      <div>{children}</div>
    </div>
  </section>
);

/** A row that fits into the page has no use for a sideways touch, and leaves it to the pager. */
function watchWidth(row: HTMLElement | null) {
  if (!row) return;
  const measured = new ResizeObserver(() =>
    row.toggleAttribute('data-fits', row.scrollWidth <= row.clientWidth),
  );
  measured.observe(row);
  measured.observe(row.firstElementChild!);
  return () => measured.disconnect();
}
