/*
 * Offers six fixed sort orders and passes the chosen one to the explorer state. The button deals
 * in text keys, so each field and order pair is turned into a key and looked up again on choosing.
 */
import { observer } from 'mobx-react-lite';
import type { FileSort } from '../sources/source-driver';
import { OrderButton } from '../ui/lists/order-button';
import type { FileExplorerState } from './file-explorer-state';

const choices: readonly (FileSort & { label: string })[] = [
  { label: '按标题 (A-Z)', field: 'name', order: 'asc' },
  { label: '按标题 (Z-A)', field: 'name', order: 'desc' },
  { label: '按时间 (旧-新)', field: 'time', order: 'asc' },
  { label: '按时间 (新-旧)', field: 'time', order: 'desc' },
  { label: '文件大小 (小-大)', field: 'size', order: 'asc' },
  { label: '文件大小 (大-小)', field: 'size', order: 'desc' },
];
/**
 * Field and order together are unique among the choices, for example "name asc".
 */
const keyOf = ({ field, order }: FileSort) => `${field} ${order}`;
const orders = choices.map((choice) => ({ key: keyOf(choice), label: choice.label }));

export const SortButton = observer(({ state }: { state: FileExplorerState }) => {
  const choose = (key: string) => {
    // The lookup relies on the button handing back one of the keys from orders, which come from
    // this same list.
    const { field, order } = choices.find((choice) => keyOf(choice) === key)!;
    state.sortBy({ field, order });
  };
  return <OrderButton orders={orders} current={keyOf(state.cubit.sort)} onChoose={choose} />;
});
