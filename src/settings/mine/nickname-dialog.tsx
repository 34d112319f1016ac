/*
 * Shows a form for a new nickname in the dialog host and leaves checking and saving to
 * MineState.rename. The form keeps only the text being typed; the answer of rename decides whether
 * it closes.
 */
import { type FormEvent, useState } from 'react';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { MineState } from './mine-state';
import styles from './nickname-dialog.module.css';

const LONGEST = 20;

export function showNicknameDialog(state: MineState): void {
  // The inner arrow looks up close when it is called, since the constant has no value until show
  // has returned.
  const close = dialogHost.show({ view: <NicknameDialog state={state} close={() => close()} /> });
}

function NicknameDialog({ state, close }: { state: MineState; close: () => void }) {
  const [name, setName] = useState(state.nickName);
  async function confirm(event: FormEvent): Promise<void> {
    event.preventDefault();
    // On false, as for an empty name or a failed request, the dialog stays open with the text
    // still in it.
    if (await state.rename(name)) close();
  }
  return (
    <form className={styles.card} onSubmit={(event) => void confirm(event)}>
      <h2>修改昵称</h2>
      <input
        value={name}
        placeholder="请输入昵称"
        maxLength={LONGEST}
        autoFocus
        onChange={({ target }) => setName(target.value)}
      />
      <small>
        {name.length}/{LONGEST}
      </small>
      <div className={styles.buttons}>
        <button type="button" onClick={close}>
          取消
        </button>
        <button type="submit">确定</button>
      </div>
    </form>
  );
}
