import styles from './borderless-text-field.module.css';

interface BorderlessTextFieldProps {
  value: string;
  onChange: (value: string) => void;
  hintText: string;
  /** Which keyboard the phone shows. */
  inputMode?: 'text' | 'numeric' | 'decimal' | 'url' | 'email' | 'tel';
  className?: string;
}

/** One line of text without a frame, in the edit forms. */
export const BorderlessTextField = (props: BorderlessTextFieldProps) => (
  <input
    className={`${styles.field} ${props.className ?? ''}`}
    value={props.value}
    placeholder={props.hintText}
    inputMode={props.inputMode}
    onChange={(event) => props.onChange(event.target.value)}
  />
);
