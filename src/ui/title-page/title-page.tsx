import type { CSSProperties, ReactNode } from 'react';
import { type Argb, cssColor, underWhiteText } from '../pictures/dominant-color';
import { sideways } from '../sideways';
import { TopStrip } from '../top-strip';
import styles from './title-page.module.css';

/** Until the poster has told its own. */
export const USUAL_COLOR: Argb = 0xff1e3a5f;

/**
 * The page of one film or series, from whichever library: white text on the colour of its poster.
 * What stands on it takes plain values; where they come from is the page's affair.
 */
export const TitlePage = ({ color, children }: { color: Argb; children: ReactNode }) => (
  <div
    className={styles.page}
    style={{ '--page-color': cssColor(underWhiteText(color)) } as CSSProperties}
  >
    <div className={styles.content}>
      <TopStrip color="var(--page-color)" />
      {children}
    </div>
  </div>
);

interface TitleSectionProps {
  title: string;
  /** At the right end of the heading. */
  aside?: ReactNode;
  children: ReactNode;
}

export const TitleSection = ({ title, aside, children }: TitleSectionProps) => (
  <section className={styles.section}>
    <h2>
      {title}
      {aside !== undefined && <small>{aside}</small>}
    </h2>
    {children}
  </section>
);

/** Cards of a section, moved sideways. */
export const TitleRow = ({ children, className }: { children: ReactNode; className?: string }) => (
  <div className={`${styles.row} ${className ?? ''}`} {...sideways}>
    {children}
  </div>
);

/** Where the file lies; the text can be copied. */
export const FileLines = ({ lines }: { lines: readonly string[] }) => (
  <footer className={styles.file}>
    {lines.map((line) => (
      <p key={line}>{line}</p>
    ))}
  </footer>
);
