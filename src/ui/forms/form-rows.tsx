/*
 * Builds forms out of rows. `FormPage` puts the rows it is given into a card above one button;
 * `TextRow` and `PickRow` both wrap their control in `FormRow`, while `ChoiceRow` draws its own
 * frame. The rows keep no values: each shows the `value` it gets and reports a change, and the
 * caller must pass the new value back. Only whether a secret is hidden is kept here.
 */
import { type ReactNode, useState } from 'react';
import ShownIcon from '~icons/ic/outline-visibility';
import HiddenIcon from '~icons/ic/outline-visibility-off';
import { GradientButton } from '../gradient-button';
import { Page } from '../page';
import styles from './form-rows.module.css';

interface FormPageProps {
  title: string;
  onBack: () => void;
  /** The one button below the rows. */
  action: { readonly label: string; readonly run: () => void };
  children: ReactNode;
}

/** A page that asks for a few facts: rows in a card, and one button. */
export const FormPage = ({ title, onBack, action, children }: FormPageProps) => (
  <Page title={title} onBack={onBack}>
    <div className={styles.content}>
      <div className={styles.card}>{children}</div>
      <GradientButton onClick={action.run} height={48} width="100%" padding="0">
        {action.label}
      </GradientButton>
    </div>
  </Page>
);

/**
 * The row is a label element, so a tap on the name reaches the first control inside it.
 */
interface FormRowProps {
  label: string;
  /**
   * Only draws the star; whether something was filled in is for the caller to check.
   */
  isRequired?: boolean;
  children: ReactNode;
}

/** Any control with its name at the left. */
const FormRow = ({ label, isRequired, children }: FormRowProps) => (
  <label className={styles.row}>
    <span className={styles.label}>
      {label}
      {isRequired && <i>*</i>}
    </span>
    {children}
  </label>
);

interface TextRowProps {
  label: string;
  isRequired?: boolean;
  value: string;
  onChange: (value: string) => void;
  hint?: string;
  /** Hidden until the eye is tapped. */
  isSecret?: boolean;
  /**
   * Chooses the keyboard on a touch screen and restricts nothing: with 'numeric', `onChange` can
   * still bring letters.
   */
  keyboard?: 'text' | 'numeric' | 'url';
}

/**
 * A text field whose every keystroke goes to `onChange`. Correction, capitals and spell checking
 * are off, so the text stays as typed.
 */
export function TextRow({ label, isRequired, value, onChange, hint, ...how }: TextRowProps) {
  const { isSecret = false, keyboard = 'text' } = how;
  // `isSecret` sets only the start. Afterwards the eye alone decides, and a row that is mounted
  // anew is hidden again.
  const [isHidden, setHidden] = useState(isSecret);
  return (
    <FormRow label={label} isRequired={isRequired}>
      <input
        type={isHidden ? 'password' : 'text'}
        inputMode={keyboard}
        value={value}
        placeholder={hint}
        autoCapitalize="off"
        autoComplete="off"
        autoCorrect="off"
        spellCheck={false}
        onChange={({ target }) => onChange(target.value)}
      />
      {isSecret && (
        <button
          type="button"
          className={styles.eye}
          aria-label={isHidden ? '显示' : '隐藏'}
          onClick={() => setHidden(!isHidden)}
        >
          {isHidden ? <HiddenIcon /> : <ShownIcon />}
        </button>
      )}
    </FormRow>
  );
}

interface PickRowProps {
  label: string;
  isRequired?: boolean;
  /**
   * An empty string means nothing is chosen yet: then `hint` stands in its place and `data-empty`
   * lets the stylesheet tell the two apart.
   */
  value: string;
  hint: string;
  onTap: () => void;
}

/** A value that is chosen elsewhere, not typed. */
export const PickRow = ({ label, isRequired, value, hint, onTap }: PickRowProps) => (
  <FormRow label={label} isRequired={isRequired}>
    <button type="button" className={styles.pick} data-empty={value === ''} onClick={onTap}>
      {value || hint}
    </button>
  </FormRow>
);

/**
 * `Key` ties `value` and `onChange` to the keys of the choices, so a caller with a union of
 * strings gets that union back. The row is a group and not a label, since a label would pass a tap
 * on the name to the first choice.
 */
interface ChoiceRowProps<Key extends string> {
  label: string;
  choices: readonly { readonly key: Key; readonly label: string }[];
  value: Key;
  onChange: (key: Key) => void;
}

/** One of two or three, side by side. */
export const ChoiceRow = <Key extends string>(props: ChoiceRowProps<Key>) => (
  <div className={styles.row} role="radiogroup" aria-label={props.label}>
    <span className={styles.label}>{props.label}</span>
    {props.choices.map(({ key, label }) => (
      <button
        key={key}
        type="button"
        role="radio"
        className={styles.choice}
        aria-checked={key === props.value}
        onClick={() => props.onChange(key)}
      >
        {label}
      </button>
    ))}
  </div>
);
