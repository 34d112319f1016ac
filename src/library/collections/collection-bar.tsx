import { observer } from 'mobx-react-lite';
import { inBackground } from '../../base/in-background';
import { CollectionButton } from '../../collections/collection-button';
import type { CollectionChoice } from '../../collections/collection-choice';
import { BottomBar } from '../../ui/bottom-bar';
import { GradientButton } from '../../ui/gradient-button';
import type { CollectionPicker } from './collection-picker';

interface CollectionBarProps {
  picker: CollectionPicker;
  /** Each page has its own way to say how many. */
  countText: (count: number) => string;
  /** Null: the page was opened for one collection. */
  choice: CollectionChoice | null;
  /** Only these of the chosen titles; all of them without it. */
  displayed?: Parameters<CollectionPicker['add']>[0];
}

/** Says how many titles are chosen, and puts them into a collection. */
export const CollectionBar = observer(
  ({ picker, countText, choice, displayed }: CollectionBarProps) => (
    <BottomBar isOver>
      <span>{countText(picker.selected.size)}</span>
      {choice && <CollectionButton choice={choice} />}
      <GradientButton onClick={() => inBackground(picker.add(displayed))} padding="9px 20px">
        添加到合集
      </GradientButton>
    </BottomBar>
  ),
);
