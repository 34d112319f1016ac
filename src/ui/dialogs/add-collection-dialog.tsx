/*
 * Asks for a name in a small form that lies on the dialog host. The typed text lives in the form's
 * own state; a confirm trims it, closes the dialog and only then calls `onConfirm`. Cancel, a tap
 * outside and the back key close it without any call, so the caller hears of a name or of nothing.
 */
import { type FormEvent, useState } from 'react';
import styles from './add-collection-dialog.module.css';
import { dialogHost } from './dialog-host';
import cards from './dialogs.module.css';

interface AddCollectionTexts {
  title: string;
  hintText: string;
  emptyNameToast: string;
  /** Stands in the field at first, for a collection that is to be called otherwise. */
  name: string;
}

/** Asks for the name of a new collection and hands it over, trimmed and never empty. */
export function showAddCollectionDialog(
  onConfirm: (name: string) => void,
  {
    title = '合集名称',
    hintText = '在此处输入新合集名称',
    emptyNameToast = '请输入合集名称',
    name = '',
  }: Partial<AddCollectionTexts> = {},
): void {
  // `close` gets its value only on the next line, so the arrow reads it at the tap; passing
  // `close` itself here would throw.
  const props = { title, hintText, emptyNameToast, name, onConfirm, close: () => close() };
  const close = dialogHost.show({ view: <AddCollectionDialog {...props} /> });
}

interface AddCollectionDialogProps extends AddCollectionTexts {
  onConfirm: (name: string) => void;
  close: () => void;
}

function AddCollectionDialog(props: AddCollectionDialogProps) {
  const [text, setText] = useState(props.name);
  function confirm(event: FormEvent): void {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    const name = text.trim();
    // '  ' becomes '' here: the toast shows, and the dialog stays open with its text.
    if (name === '') {
      dialogHost.showToast(props.emptyNameToast, 'warning');
      return;
    }
    props.close();
    props.onConfirm(name);
  }
  return (
    <form className={cards.card} onSubmit={confirm}>
      <h2 className={cards.title}>{props.title}</h2>
      <input
        className={styles.field}
        autoFocus
        value={text}
        placeholder={props.hintText}
        onChange={(event) => setText(event.target.value)}
      />
      <div className={cards.buttons}>
        <button type="button" className={styles.cancel} onClick={props.close}>
          取消
        </button>
        <button type="submit" className={styles.confirm}>
          确认
        </button>
      </div>
    </form>
  );
}
