/*
 * Lets the user drag collections into a new order. The collections from the route's arguments
 * become rows for the Ordering, which gets toVos to turn them back into what the page is closed
 * with.
 */
import { definePage } from '../../app/page';
import type { UserCollectionDetailVo, UserCollectionVo } from '../../backend/collections';
import { EditCollectionSortRoute } from '../../routes/routes';
import { Ordering, OrderPage } from '../../ui/lists/order-page';

export interface CollectionConfig {
  /**
   * Contains the starting index, so that two collections without an id still have different keys.
   */
  readonly key: string;
  readonly id: number;
  readonly name: string;
  readonly isOn: boolean;
}

export function toConfigs(collections: readonly UserCollectionDetailVo[]): CollectionConfig[] {
  // Sorts a copy, which leaves the array in the route's arguments as it was.
  const inOrder = collections.toSorted((one, other) => (one.sort ?? 0) - (other.sort ?? 0));
  return inOrder.map(({ collectionId, name, status }, index) => ({
    key: `${index} ${collectionId}`,
    id: collectionId ?? 0,
    name: name ?? '未命名合集',
    isOn: status === 1,
  }));
}

/**
 * The place in the list becomes the new sort: old values 2 and 7 turn into 0 and 1.
 */
export const toVos = (configs: readonly CollectionConfig[]): UserCollectionVo[] =>
  configs.map(({ id, name, isOn }, sort) => ({ id, name, sort, status: isOn ? 1 : 0 }));

/** The order of the user's collections; whoever opened it saves what it is closed with. */
export const EditCollectionSortPage = definePage(EditCollectionSortRoute, {
  createState: (context) => new Ordering(toConfigs(context.args.collections), toVos, context),
  view: ({ state }) => (
    <OrderPage title="自定义合集列表页" hint="长按拖拽以编辑合集列表页" ordering={state} />
  ),
});
