import ArrowIcon from '~icons/ic/round-arrow-drop-down';
import { sideways } from '../sideways';
import styles from './season-tabs.module.css';

interface SeasonTab {
  readonly key: number | string;
  readonly name: string;
  readonly isChosen: boolean;
  readonly onTap: () => void;
  /** Where there are several versions: shows them. */
  readonly onArrow?: () => void;
}

export const SeasonTabs = ({ tabs }: { tabs: readonly SeasonTab[] }) => (
  <div className={styles.tabs} role="tablist" {...sideways}>
    {tabs.map(({ key, name, isChosen, onTap, onArrow }) => (
      <div key={key} className={styles.tab} data-chosen={isChosen || undefined}>
        <button type="button" role="tab" aria-selected={isChosen} onClick={onTap}>
          {name}
        </button>
        {onArrow && (
          <button type="button" aria-label={`${name}的版本`} onClick={onArrow}>
            <ArrowIcon />
          </button>
        )}
      </div>
    ))}
  </div>
);
