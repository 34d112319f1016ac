import { observer } from 'mobx-react-lite';
import { GradientButton } from '../../ui/gradient-button';
import { genreDetails } from '../genres';
import styles from './filter-sheet.module.css';
import type { ListContentState } from './list-content-state';
import { type Choice, genreOptions, typeOptions, yearOptions } from './list-filters';

interface FilterSheetProps {
  state: ListContentState;
  onConfirm: () => void;
}

export const FilterSheet = ({ state: { args, filters }, onConfirm }: FilterSheetProps) => (
  <div className={styles.sheet}>
    <h2>全部筛选</h2>
    <div className={styles.sections}>
      {args.mediaType === 'all' && (
        <Chips title="媒体类型" options={typeOptions} choice={filters.types} />
      )}
      <Chips title="题材" options={genreOptions} choice={filters.genres} label={genreLabel} />
      <Chips title="年份" options={yearOptions} choice={filters.years} />
    </div>
    <div className={styles.confirm}>
      <GradientButton onClick={onConfirm} width="100%" borderRadius={24}>
        确定
      </GradientButton>
    </div>
  </div>
);

const genreLabel = (id: string) => genreDetails.get(Number(id))?.name ?? id;

interface ChipsProps {
  title: string;
  options: readonly string[];
  choice: Choice;
  label?: (option: string) => string;
}

const Chips = observer(({ title, options, choice, label = (option) => option }: ChipsProps) => (
  <section>
    <h3>{title}</h3>
    <div className={styles.chips}>
      {options.map((option) => (
        <button
          key={option}
          type="button"
          className={styles.chip}
          aria-pressed={choice.selected.includes(option)}
          onClick={() => choice.toggle(option)}
        >
          {label(option)}
        </button>
      ))}
    </div>
  </section>
));
