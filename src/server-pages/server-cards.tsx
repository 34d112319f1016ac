import { useMemo } from 'react';
import { appRouter } from '../app/navigator';
import type { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import type { EmbyItem } from '../media-servers/emby-item';
import type { EmbyRepositoryImpl } from '../media-servers/emby-repository-impl';
import { EmbyDetailRoute } from '../routes/routes';
import { Card, type CardShape } from '../ui/cards/card';

/** A server's items are drawn with its own pictures, and open on its own pages. */
export interface ServerCards {
  readonly connection: EmbyConnectionEntity;
  readonly servers: Pick<EmbyRepositoryImpl, 'itemImage'>;
}

/** What a card shows; long lists keep no more of an item. */
export interface ListedItem {
  readonly id: string | null;
  readonly name: string;
  readonly year: string;
  readonly rating: number | null;
  readonly tag: string | null;
}

export function toListedItem(item: EmbyItem): ListedItem {
  return {
    id: item.Id,
    name: item.Name ?? item.OriginalTitle ?? '未知标题',
    year: `${item.ProductionYear ?? ''}`,
    rating: item.CommunityRating,
    tag: item.ImageTags?.Primary ?? null,
  };
}

interface ItemCardProps extends ServerCards {
  item: ListedItem;
  shape?: CardShape;
}

export const ItemCard = ({ item, shape = 'poster', connection, servers }: ItemCardProps) => (
  <Card
    shape={shape}
    picture={servers.itemImage(connection, item.id, item.tag)}
    title={item.name}
    subtitle={item.year}
    score={item.rating}
    onTap={() => openItem(connection, item.id)}
  />
);

/** The same function as long as the cards look the same, as grids want it. */
export function useGridCard({ connection, servers }: ServerCards) {
  return useMemo(
    () => (item: ListedItem) => (
      <ItemCard key={item.id} shape="grid" {...{ item, connection, servers }} />
    ),
    [connection, servers],
  );
}

export function openItem(connection: EmbyConnectionEntity, itemId: string | null): void {
  if (itemId) void appRouter.push(EmbyDetailRoute({ itemId, connection }));
}
