import { observer } from 'mobx-react-lite';
import { BottomBar } from '../ui/bottom-bar';
import { showAddCollectionDialog } from '../ui/dialogs/add-collection-dialog';
import { ChoiceMenu } from '../ui/dialogs/choice-menu';
import { showMenu } from '../ui/dialogs/show-menu';
import { GradientButton } from '../ui/gradient-button';
import { AssetPicture } from '../ui/pictures/asset-picture';
import type { CollectionChoice } from './collection-choice';
import styles from './file-explorer.module.css';
import type { FileExplorerState } from './file-explorer-state';

/** What is to be done with the ticked entries. */
export const SelectionBar = observer(({ state }: { state: FileExplorerState }) => (
  <BottomBar>
    <span className={styles.count}>已选择 {state.selection.count} 项</span>
    {state.isImport && <CollectionButton choice={state.collections} />}
    <GradientButton onClick={() => void state.confirm()}>{state.confirmLabel}</GradientButton>
  </BottomBar>
));

const CollectionButton = observer(({ choice }: { choice: CollectionChoice }) => {
  async function open(button: HTMLElement): Promise<void> {
    const id = await showMenu<number>(button, 'above', (close) => (
      <ChoiceMenu choices={choice.options} current={choice.chosenId} rowHeight={46} close={close} />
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
