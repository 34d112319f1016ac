/*
 * The sheet of filter chips for a list. A tap changes only the filters' own choices; the list
 * follows on confirm. Media types are offered only where the list isn't already bound to one.
 */
import { yearOptions } from '../../ui/lists/chip-choice';
import { ChipSheet, Chips } from '../../ui/lists/chip-sheet';
import { genreDetails } from '../genres';
import type { ListContentState } from './list-content-state';
import { genreOptions, typeOptions } from './list-filters';

interface FilterSheetProps {
  state: ListContentState;
  onConfirm: () => void;
}

export const FilterSheet = ({ state: { args, filters }, onConfirm }: FilterSheetProps) => (
  <ChipSheet onConfirm={onConfirm}>
    {args.mediaType === 'all' && (
      <Chips title="媒体类型" options={typeOptions} choice={filters.types} />
    )}
    <Chips title="题材" options={genreOptions} choice={filters.genres} label={genreLabel} />
    <Chips title="年份" options={yearOptions} choice={filters.years} />
  </ChipSheet>
);

/**
 * An id that has no entry is shown as it is.
 */
const genreLabel = (id: string) => genreDetails.get(Number(id))?.name ?? id;
