import { useState } from 'react';
import { ChoiceMenu } from '../dialogs/choice-menu';
import { showMenu } from '../dialogs/show-menu';
import { AssetPicture } from '../pictures/asset-picture';
import styles from './order-button.module.css';

interface OrderButtonProps<Key extends string> {
  orders: readonly { readonly key: Key; readonly label: string }[];
  current: Key;
  onChoose: (key: Key) => void;
}

/** Opens the menu of a list's orders; coloured while it is open. */
export function OrderButton<Key extends string>(props: OrderButtonProps<Key>) {
  const { orders, current, onChoose } = props;
  const [isOpen, setOpen] = useState(false);
  async function open(button: HTMLElement): Promise<void> {
    setOpen(true);
    const key = await showMenu<Key>(button, 'below', (close) => (
      <ChoiceMenu choices={orders} current={current} rowHeight={38} close={close} />
    ));
    setOpen(false);
    if (key) onChoose(key);
  }
  return (
    <button
      type="button"
      className={styles.button}
      aria-label="排序"
      aria-expanded={isOpen}
      onClick={(event) => void open(event.currentTarget)}
    >
      <AssetPicture name="assets/images/icon_sort.png" size={24} />
    </button>
  );
}
