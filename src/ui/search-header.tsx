/*
 * Draws the top bar of a search page and keeps no text of its own: the text comes in as a prop,
 * and edits go out through the callbacks.
 */
import Back from '@mui/icons-material/ArrowBackIosNewRounded';
import { useRef } from 'react';
import { SearchField } from './search-field';
import styles from './search-header.module.css';

interface SearchHeaderProps {
  text: string;
  hint: string;
  onChange: (text: string) => void;
  onClear: () => void;
  /**
   * Called from the field and from the button alike. It is given no text, so the page searches for
   * what it last got through onChange.
   */
  onSearch: () => void;
  onBack: () => void;
}

/** The bar of a search page: the way back, the field and the button that searches. */
export function SearchHeader({
  text,
  hint,
  onChange,
  onClear,
  onSearch,
  onBack,
}: SearchHeaderProps) {
  const field = useRef<HTMLInputElement>(null);
  return (
    <header className={styles.header}>
      <button type="button" aria-label="返回" onClick={onBack}>
        <Back fontSize="small" />
      </button>
      <SearchField
        field={field}
        value={text}
        hintText={hint}
        onChange={onChange}
        onClear={onClear}
        onSearch={onSearch}
      />
      <button type="button" onClick={onSearch}>
        搜索
      </button>
    </header>
  );
}
