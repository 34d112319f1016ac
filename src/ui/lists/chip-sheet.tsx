import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { GradientButton } from '../gradient-button';
import type { ChipChoice } from './chip-choice';
import styles from './chip-sheet.module.css';

/** What `showSheet` shows when a list can be narrowed: chips of several kinds, and one button. */
export const ChipSheet = ({
  children,
  onConfirm,
}: {
  children: ReactNode;
  onConfirm: () => void;
}) => (
  <div className={styles.sheet}>
    <h2>全部筛选</h2>
    <div className={styles.sections}>{children}</div>
    <div className={styles.confirm}>
      <GradientButton onClick={onConfirm} width="100%">
        确定
      </GradientButton>
    </div>
  </div>
);

interface ChipsProps {
  title: string;
  options: readonly string[];
  choice: ChipChoice;
  label?: (option: string) => string;
}

export const Chips = observer(
  ({ title, options, choice, label = (option) => option }: ChipsProps) => (
    <section>
      <h3>{title}</h3>
      <div className={styles.chips}>
        {options.map((option) => (
          <button
            key={option}
            type="button"
            className={styles.chip}
            aria-pressed={choice.selected.includes(option)}
            data-long={cellsFor(label(option))}
            onClick={() => choice.toggle(option)}
          >
            {label(option)}
          </button>
        ))}
      </div>
    </section>
  ),
);

/** How many cells a text needs; a Chinese sign is as wide as two letters. */
function cellsFor(text: string): 1 | 2 | 4 {
  const letters = text.replace(/[^\0-\xff]/g, '  ').length;
  return letters <= 8 ? 1 : letters <= 20 ? 2 : 4;
}
