import type {
  CollectionRelateMediaVo,
  UserCollectionDetailVo,
  UserCollectionVo,
} from '../../backend/collections';
import { checkSuccess } from '../../backend/envelope';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import type { LibraryStore } from '../library-store';

/** The user's collections in his order, without those that he has switched off. */
export async function readCollections(
  api: Pick<VelmoraApiService, 'getCollectionList'>,
): Promise<UserCollectionDetailVo[]> {
  const { data: answer } = await api.getCollectionList();
  checkSuccess(answer, '获取合集失败');
  const shown = (answer.data ?? []).filter(({ status }) => status === 1);
  return shown.sort((one, other) => (one.sort ?? 0) - (other.sort ?? 0));
}

/** Those of a collection's titles that the library has, in the collection's order. */
export function mediaOf(
  items: readonly CollectionRelateMediaVo[] | null,
  library: Pick<LibraryStore, 'find'>,
): ScraperMediaEntity[] {
  return (items ?? []).flatMap((item) => library.find(item) ?? []);
}

/** How a collection is written back. */
export function toWrite(
  { collectionId, name, sort, status }: UserCollectionDetailVo,
  change: Partial<UserCollectionVo> = {},
): UserCollectionVo {
  return { id: collectionId, name, sort: sort ?? 0, status: status ?? 0, ...change };
}
