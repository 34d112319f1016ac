import type { CSSProperties, ReactNode } from 'react';
import CheckIcon from '~icons/ic/round-check-circle';
import { AssetPicture } from '../pictures/asset-picture';
import { type Argb, cssColor, underWhiteText } from '../pictures/dominant-color';
import styles from './title-sheets.module.css';

interface TitleSheetProps {
  title: string;
  /** That of the page below, which shows through. */
  color: Argb;
  children: ReactNode;
}

export const TitleSheet = ({ title, color, children }: TitleSheetProps) => (
  <section
    className={styles.frosted}
    style={{ '--page-color': cssColor(underWhiteText(color)) } as CSSProperties}
  >
    <h2>{title}</h2>
    {children}
  </section>
);

/** The same on a plain ground. */
export const PanelSheet = ({ title, children }: Omit<TitleSheetProps, 'color'>) => (
  <section className={styles.panel}>
    <h2>{title}</h2>
    {children}
  </section>
);

interface SheetChoice {
  readonly key: string;
  readonly name: string;
  readonly isChosen: boolean;
  readonly onTap: () => void;
}

/** Folders of which one is chosen. */
export const FolderSheet = ({
  title,
  choices,
}: {
  title: string;
  choices: readonly SheetChoice[];
}) => (
  <PanelSheet title={title}>
    <div className={styles.choices} data-long={choices.length >= 7 || undefined}>
      {choices.map(({ key, name, isChosen, onTap }) => (
        <button type="button" key={key} onClick={onTap} aria-pressed={isChosen}>
          <AssetPicture name="assets/images/icon_file_folder.png" size={24} />
          <span>{name}</span>
          {isChosen && <CheckIcon />}
        </button>
      ))}
    </div>
  </PanelSheet>
);
