import { type ReactNode, useState } from 'react';
import Tune from '~icons/ic/round-tune';
import { inBackground } from '../../base/in-background';
import { showSheet } from '../dialogs/show-sheet';
import { HeaderButton } from '../header-button';

interface FilterButtonProps {
  /** Draws the sheet; its button confirms. */
  sheet: (confirm: () => void) => ReactNode;
  onConfirm: () => Promise<void>;
}

/** Opens the filters of a list; coloured while they are open. */
export function FilterButton({ sheet, onConfirm }: FilterButtonProps) {
  const [isOpen, setOpen] = useState(false);
  async function open(): Promise<void> {
    setOpen(true);
    const isConfirmed = await showSheet<boolean>((close) => sheet(() => close(true)));
    setOpen(false);
    if (isConfirmed) await onConfirm();
  }
  return (
    <HeaderButton label="筛选" icon={<Tune />} isOpen={isOpen} onTap={() => inBackground(open())} />
  );
}
