/*
 * Turns playlists into rows that can be dragged and switched, and turns the rows back into what is
 * saved. Each row carries its whole playlist, so the fields that the page does not edit are still
 * at hand at the end. On the way back only the place of a row and its switch count, as `sort` and
 * `status`.
 */
import { definePage } from '../../app/page';
import {
  type UserMusicCollectionDetailVo,
  type UserMusicCollectionVo,
  userMusicCollectionVo,
} from '../../backend/music-collections';
import { EditMusicOrderRoute } from '../../routes/music-routes';
import { Ordering, OrderPage } from '../../ui/lists/order-page';

interface Row {
  readonly key: string;
  readonly name: string;
  readonly isOn: boolean;
  readonly collection: UserMusicCollectionDetailVo;
}

export function toRows(collections: readonly UserMusicCollectionDetailVo[]): Row[] {
  // A missing `sort` counts as 0, and equal values keep the order in which they came, since the
  // sort is stable. `toSorted` leaves the route's array alone.
  const inOrder = collections.toSorted((one, other) => (one.sort ?? 0) - (other.sort ?? 0));
  // The index makes the keys differ even where ids are missing: two such rows become '0 null' and
  // '1 null'.
  return inOrder.map((collection, index) => ({
    key: `${index} ${collection.collectionId}`,
    name: collection.name ?? 'Untitled playlist',
    isOn: collection.status === 1,
    collection,
  }));
}

/** What the page does not change goes back as it came: a playlist without a name stays so. */
export const toVos = (rows: readonly Row[]): UserMusicCollectionVo[] =>
  rows.map(({ isOn, collection }, sort) => {
    const { collectionId, name, desc, imageUrl } = collection;
    const status = isOn ? 1 : 0;
    return userMusicCollectionVo({ id: collectionId ?? 0, name, desc, imageUrl, sort, status });
  });

export const EditMusicCollectionSortPage = definePage(EditMusicOrderRoute, {
  createState: (context) => new Ordering(toRows(context.args.collections), toVos, context),
  view: ({ state }) => (
    <OrderPage title="歌单排序" hint="长按拖拽以编辑歌单排序" ordering={state} />
  ),
});
