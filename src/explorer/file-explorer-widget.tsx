/*
 * Lays out the browsing page from one state object: header actions, path bar, content, and a bar
 * for the selection once something is ticked.
 */
import { observer } from 'mobx-react-lite';
import { HeaderText } from '../ui/header-button';
import { Page } from '../ui/page';
import { Spinner } from '../ui/spinner';
import { EntryList } from './entry-list';
import { FailureView } from './failure-view';
import styles from './file-explorer.module.css';
import type { FileExplorerState } from './file-explorer-state';
import { PathBar } from './path-bar';
import { SelectionBar } from './selection-bar';
import { SortButton } from './sort-button';

interface Props {
  state: FileExplorerState;
}

/**
 * The label of the select-all button follows the same count that `toggleAll` tests, so it names
 * what a tap will do.
 */
export const FileExplorerWidget = observer(({ state }: Props) => (
  <Page
    title={state.title}
    onBack={() => state.back()}
    actions={
      <>
        {state.isSelecting && (
          <HeaderText onTap={() => state.toggleAll()}>
            {state.selection.count > 0 ? '取消' : '全选'}
          </HeaderText>
        )}
        {state.source.can.sort && <SortButton state={state} />}
      </>
    }
  >
    <PathBar state={state} />
    <Content state={state} />
    {state.isSelecting && state.selection.count > 0 && <SelectionBar state={state} />}
  </Page>
));

const Content = observer(({ state }: Props) => {
  const { files, isLoading, error } = state.cubit;
  // Entries win over loading and failure: the old folder stays visible while another is listed,
  // and a failure is then told by a toast. A folder that is truly empty also ends up here.
  if (files.length > 0 || (!isLoading && !error)) return <EntryList state={state} />;
  if (isLoading) {
    return (
      <div className={styles.middle}>
        <Spinner size={36} />
      </div>
    );
  }
  // Reached with no files, nothing loading and an error set.
  return <FailureView state={state} />;
});
