import { observer } from 'mobx-react-lite';
import { showAddCollectionDialog } from '../ui/dialogs/add-collection-dialog';
import { showMenu } from '../ui/dialogs/show-menu';
import { GradientButton } from '../ui/gradient-button';
import { AssetPicture } from '../ui/pictures/asset-picture';
import type { CollectionChoice, CollectionOption } from './collection-choice';
import styles from './file-explorer.module.css';
import type { FileExplorerState } from './file-explorer-state';

/** What is to be done with the ticked entries. */
export const SelectionBar = observer(({ state }: { state: FileExplorerState }) => (
  <footer className={styles.bar}>
    <span className={styles.count}>已选择 {state.selection.count} 项</span>
    {state.isImport && <CollectionButton choice={state.collections} />}
    <GradientButton onClick={() => void state.confirm()}>{state.confirmLabel}</GradientButton>
  </footer>
));

const CollectionButton = observer(({ choice }: { choice: CollectionChoice }) => {
  async function open(button: HTMLElement): Promise<void> {
    const id = await showMenu<number>(button, 'above', (close) => (
      <CollectionMenu options={choice.options} chosenId={choice.chosenId} close={close} />
    ));
    if (choice.choose(id)) {
      showAddCollectionDialog((name) => void choice.add(name), choice.dialogTexts);
    }
  }
  return (
    <button
      type="button"
      className={styles.collection}
      onClick={(event) => void open(event.currentTarget)}
    >
      <span>{choice.label}</span>
      <AssetPicture name="assets/images/ic_top.png" size={18} />
    </button>
  );
});

interface CollectionMenuProps {
  options: readonly CollectionOption[];
  chosenId: number;
  close: (id: number) => void;
}

const CollectionMenu = ({ options, chosenId, close }: CollectionMenuProps) => (
  <div className={styles.options} role="menu">
    {options.map(({ id, name }) => (
      <button
        key={id}
        type="button"
        role="menuitemradio"
        className={styles.option}
        aria-checked={id === chosenId}
        onClick={() => close(id)}
      >
        {name}
      </button>
    ))}
  </div>
);
