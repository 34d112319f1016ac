import { observer } from 'mobx-react-lite';
import { CollectionButton } from '../collections/collection-button';
import { BottomBar } from '../ui/bottom-bar';
import { GradientButton } from '../ui/gradient-button';
import type { FileExplorerState } from './file-explorer-state';

/** What is to be done with the ticked entries. */
export const SelectionBar = observer(({ state }: { state: FileExplorerState }) => (
  <BottomBar>
    <span>已选择 {state.selection.count} 项</span>
    {state.isImport && <CollectionButton choice={state.collections} />}
    <GradientButton onClick={() => void state.confirm()}>{state.confirmLabel}</GradientButton>
  </BottomBar>
));
