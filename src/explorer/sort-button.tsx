import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import type { FileSort } from '../sources/source-driver';
import { showMenu } from '../ui/dialogs/show-menu';
import { AssetPicture } from '../ui/pictures/asset-picture';
import type { FileExplorerState } from './file-explorer-state';
import styles from './sort-button.module.css';

const choices: readonly (FileSort & { label: string })[] = [
  { label: '按标题 (A-Z)', field: 'name', order: 'asc' },
  { label: '按标题 (Z-A)', field: 'name', order: 'desc' },
  { label: '按时间 (旧-新)', field: 'time', order: 'asc' },
  { label: '按时间 (新-旧)', field: 'time', order: 'desc' },
  { label: '文件大小 (小-大)', field: 'size', order: 'asc' },
  { label: '文件大小 (大-小)', field: 'size', order: 'desc' },
];

export const SortButton = observer(({ state }: { state: FileExplorerState }) => {
  const [isOpen, setOpen] = useState(false);
  async function open(button: HTMLElement): Promise<void> {
    setOpen(true);
    const chosen = await showMenu<FileSort>(button, 'below', (close) => (
      <SortMenu current={state.cubit.sort} close={close} />
    ));
    setOpen(false);
    if (chosen) state.sortBy(chosen);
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
});

const SortMenu = ({ current, close }: { current: FileSort; close: (sort: FileSort) => void }) => (
  <div className={styles.menu} role="menu">
    {choices.map(({ label, field, order }) => (
      <button
        key={label}
        type="button"
        role="menuitemradio"
        className={styles.choice}
        aria-checked={field === current.field && order === current.order}
        onClick={() => close({ field, order })}
      >
        {label}
      </button>
    ))}
  </div>
);
