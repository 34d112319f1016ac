import { observer } from 'mobx-react-lite';
import type { UserCollectionDetailVo } from '../../backend/collections';
import { inBackground } from '../../base/in-background';
import { BottomBar } from '../../ui/bottom-bar';
import { showAddCollectionDialog } from '../../ui/dialogs/add-collection-dialog';
import { ChoiceMenu } from '../../ui/dialogs/choice-menu';
import { showMenu } from '../../ui/dialogs/show-menu';
import { GradientButton } from '../../ui/gradient-button';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import styles from './collection-bar.module.css';
import type { CollectionPicker } from './collection-picker';

/** Where the user may say which collection is meant. */
interface CollectionChoice {
  readonly collections: readonly UserCollectionDetailVo[];
  createCollection(name: string): Promise<void>;
}

interface CollectionBarProps {
  picker: CollectionPicker;
  /** Null: the page was opened for one collection. */
  choice: CollectionChoice | null;
}

/** Says how many titles are chosen, and puts them into a collection. */
export const CollectionBar = observer(({ picker, choice }: CollectionBarProps) => (
  <BottomBar isOver>
    <span className={styles.count}>已选择 {picker.selected.size} 项</span>
    {choice && <CollectionButton {...{ picker, choice }} />}
    <GradientButton onClick={() => inBackground(picker.add())} borderRadius={20} padding="9px 20px">
      添加到合集
    </GradientButton>
  </BottomBar>
));

const NONE = -1;
const NEW = -2;

const CollectionButton = observer(
  ({ picker, choice }: { picker: CollectionPicker; choice: CollectionChoice }) => {
    async function choose(button: HTMLElement): Promise<void> {
      const named = choice.collections.map(({ collectionId, name }) => ({
        key: collectionId ?? NONE,
        label: name || '未命名合集',
      }));
      const choices = [{ key: NONE, label: '无合集' }, { key: NEW, label: '添加合集' }, ...named];
      const current = picker.collectionId ?? NONE;
      const key = await showMenu<number>(button, 'above', (close) => (
        <ChoiceMenu {...{ choices, current, close }} rowHeight={40} />
      ));
      if (key === NEW) {
        showAddCollectionDialog((name) => inBackground(choice.createCollection(name)));
      } else picker.collectionId = key === undefined || key === NONE ? null : key;
    }
    return (
      <button
        type="button"
        className={styles.choice}
        onClick={(event) => inBackground(choose(event.currentTarget))}
      >
        <span>{nameOf(picker.collectionId, choice)}</span>
        <AssetPicture name="assets/images/ic_top.png" size={16} />
      </button>
    );
  },
);

function nameOf(id: number | null, { collections }: CollectionChoice): string {
  if (id === null) return '无合集';
  return collections.find(({ collectionId }) => collectionId === id)?.name || `合集 ${id}`;
}
