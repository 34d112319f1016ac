/*
 * A search box in a form, so that the keyboard's search button arrives as a submit. The text
 * belongs to the caller, who also owns the `field` ref and can focus the input through it.
 */
import type { RefObject } from 'react';
import Clear from '~icons/ic/round-cancel';
import { AssetPicture } from '../pictures/asset-picture';
import styles from './search-field.module.css';

interface SearchFieldProps {
  field: RefObject<HTMLInputElement | null>;
  value: string;
  hintText: string;
  onChange: (text: string) => void;
  onClear: () => void;
  /** The keyboard's own button. */
  onSearch: () => void;
}

export const SearchField = (props: SearchFieldProps) => (
  <form
    className={styles.field}
    onSubmit={(event) => {
      // Otherwise the browser would send the form and load the page anew.
      event.preventDefault();
      // The results need the room that the keyboard takes.
      props.field.current?.blur();
      props.onSearch();
    }}
  >
    <AssetPicture name="assets/images/icon_search_tiny.png" size={18} />
    <input
      ref={props.field}
      type="search"
      enterKeyHint="search"
      value={props.value}
      placeholder={props.hintText}
      onChange={(event) => props.onChange(event.target.value)}
    />
    {props.value !== '' && (
      <button
        type="button"
        aria-label="清除"
        onClick={() => {
          // The tap takes the focus to this button, which goes away once the text is empty;
          // focusing the field lets the user type on.
          props.onClear();
          props.field.current?.focus();
        }}
      >
        <Clear />
      </button>
    )}
  </form>
);
