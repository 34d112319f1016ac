/*
 * Shows the chosen collection as a button and carries a tap through to the choice. The menu gives
 * back the picked key, `choose` stores it, and when a new collection is wanted a dialog asks for
 * its name and hands it to `choice.add`. As an observer, the button redraws when the label
 * changes.
 */
import { observer } from 'mobx-react-lite';
import { inBackground } from '../base/in-background';
import { showAddCollectionDialog } from '../ui/dialogs/add-collection-dialog';
import { ChoiceMenu } from '../ui/dialogs/choice-menu';
import { showMenu } from '../ui/dialogs/show-menu';
import { AssetPicture } from '../ui/pictures/asset-picture';
import styles from './collection-button.module.css';
import type { CollectionChoice } from './collection-choice';

/** Says which collection is chosen; a tap opens the menu of all, and of a new one. */
export const CollectionButton = observer(({ choice }: { choice: CollectionChoice }) => {
  async function open(button: HTMLElement): Promise<void> {
    const id = await showMenu<number>(button, 'above', (close) => (
      <ChoiceMenu choices={choice.options} current={choice.chosenId} rowHeight={46} close={close} />
    ));
    // `choose` is true just for the entry that makes a new collection, and then leaves the former
    // choice in place, so giving up in the dialog changes nothing.
    if (choice.choose(id)) {
      showAddCollectionDialog((name) => inBackground(choice.add(name)), choice.dialogTexts);
    }
  }
  return (
    <button
      type="button"
      className={styles.button}
      onClick={({ currentTarget }) => inBackground(open(currentTarget))}
    >
      <span>{choice.label}</span>
      <AssetPicture name="assets/images/ic_top.png" size={18} />
    </button>
  );
});
