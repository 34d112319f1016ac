import { observer } from 'mobx-react-lite';
import { PageHeader } from '../ui/page-header';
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

export const FileExplorerWidget = observer(({ state }: Props) => (
  <div className={styles.page}>
    <PageHeader title={state.title} onBack={() => state.back()}>
      {state.isSelecting && (
        <button type="button" className={styles.action} onClick={() => state.toggleAll()}>
          {state.selection.count > 0 ? '取消' : '全选'}
        </button>
      )}
      {state.source.can.sort && <SortButton state={state} />}
    </PageHeader>
    <PathBar state={state} />
    <Content state={state} />
    {state.isSelecting && state.selection.count > 0 && <SelectionBar state={state} />}
  </div>
));

const Content = observer(({ state }: Props) => {
  const { files, isLoading, error } = state.cubit;
  if (files.length > 0 || (!isLoading && !error)) return <EntryList state={state} />;
  if (isLoading) {
    return (
      <div className={styles.middle}>
        <Spinner size={36} />
      </div>
    );
  }
  return <FailureView state={state} />;
});
