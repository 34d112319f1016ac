/*
 * Draws a header button that opens a menu of orders and reports the one picked, while the current
 * order stays with the parent.
 */
import { useState } from 'react';
import { ChoiceMenu } from '../dialogs/choice-menu';
import { showMenu } from '../dialogs/show-menu';
import { HeaderButton } from '../header-button';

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
    // The button stays marked as open until this promise settles.
    const key = await showMenu<Key>(button, 'below', (close) => (
      <ChoiceMenu choices={orders} current={current} rowHeight={38} close={close} />
    ));
    setOpen(false);
    // An empty or missing key counts as no choice, so the order stays as it was.
    if (key) onChoose(key);
  }
  return (
    <HeaderButton
      label="排序"
      icon="icon_sort"
      isOpen={isOpen}
      onTap={(button) => void open(button)}
    />
  );
}
