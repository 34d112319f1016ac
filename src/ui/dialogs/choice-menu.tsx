/*
 * Draws a button for each choice and hands the key of the tapped one to `close`, even if it is the
 * current one already.
 */
import styles from './choice-menu.module.css';

interface ChoiceMenuProps<Key> {
  choices: readonly { readonly key: Key; readonly label: string }[];
  /**
   * Compared with `===`; when it equals no key, no row is marked.
   */
  current: Key;
  rowHeight: number;
  close: (key: Key) => void;
}

/** What `showMenu` shows when one of several things can be chosen. */
export const ChoiceMenu = <Key extends string | number>(props: ChoiceMenuProps<Key>) => (
  <div className={styles.menu} role="menu">
    {props.choices.map(({ key, label }) => (
      <button
        key={key}
        type="button"
        role="menuitemradio"
        className={styles.choice}
        style={{ height: props.rowHeight }}
        aria-checked={key === props.current}
        onClick={() => props.close(key)}
      >
        {label}
      </button>
    ))}
  </div>
);
