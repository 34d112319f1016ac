import type { Call } from '../frame/server';
import type { Store } from '../frame/store';
import type { User } from './accounts';
import { refusal, success } from './envelope';
import { pageOf, valuesOf } from './library';
import type { MediaApi } from './media-api';

interface Collection {
  id: number;
  name: string;
  desc: string | null;
  imageUrl: string | null;
  sort: number;
  status: number;
}

interface Item {
  collectionId: number;
  path: string;
}

interface Family {
  /** Under /mediaplay/, and the kind of the stored documents. */
  path: 'collection' | 'musicCollection';
  /** In the names of the operations. */
  item: 'Media' | 'Music';
  list: 'mediaList' | 'musicList';
}

const families: Family[] = [
  { path: 'collection', item: 'Media', list: 'mediaList' },
  { path: 'musicCollection', item: 'Music', list: 'musicList' },
];

/** The collections of videos and the playlists that users make. */
export class Collections {
  constructor(
    api: MediaApi,
    private store: Store,
  ) {
    for (const family of families) {
      const { path: kind, item } = family;
      const path = `/mediaplay/${kind}/`;
      api.forUser('POST', `${path}list`, (user) => success(this.#list(family, user)));
      api.forUser('POST', `${path}add`, (user, { query }) => this.#add(kind, user, query));
      api.forUser('POST', `${path}sync`, (user, { json }) => this.#sync(kind, user, json()));
      api.forUser('DELETE', `${path}delete`, ({ userId }, { query }) => {
        const id = query.get('collectionId') ?? '';
        store.remove(kind, userId, id);
        store.remove(itemsOf(kind, id), userId);
        return success();
      });
      api.forUser('POST', `${path}get${item}Page`, (user, { query }) =>
        this.#page(kind, user, query),
      );
      api.forUser('POST', `${path}add${item}`, (user, { query, json }) =>
        this.addItems(kind, user, Number(query.get('collectionId')), json()),
      );
      api.forUser('POST', `${path}remove${item}`, ({ userId }, { json }) => {
        for (const one of json<Item[]>()) {
          store.remove(itemsOf(kind, one.collectionId), userId, one.path);
        }
        return success();
      });
    }
    api.forUser('POST', '/mediaplay/musicCollection/update', (user, call) =>
      this.#rename(user, call),
    );
  }

  addItems(kind: Family['path'], { userId }: User, collectionId: number, items: Item[]): object {
    if (!this.store.get(kind, userId, `${collectionId}`)) return refusal('合集不存在', 404);
    const entries = items.map((item) => [item.path, { ...item, collectionId }] as const);
    this.store.putMany(itemsOf(kind, collectionId), userId, entries);
    return success();
  }

  #list({ path: kind, list }: Family, user: User): object[] {
    return valuesOf<Collection>(this.store, kind, user)
      .sort((a, b) => a.sort - b.sort)
      .map(({ id, ...collection }) => {
        const items = valuesOf(this.store, itemsOf(kind, id), user);
        return {
          collectionId: id,
          ...collection,
          type: 'normal',
          count: items.length,
          [list]: items,
        };
      });
  }

  #add(kind: string, { userId }: User, query: URLSearchParams): object {
    const name = query.get('name')?.trim();
    if (!name) return refusal('合集名称不能为空');
    const others = this.store.list<Collection>(kind, userId);
    if (others.some(({ value }) => value.name === name)) return refusal('合集名称已存在');
    const collection: Collection = {
      id: this.store.nextNumber(),
      name,
      desc: query.get('desc'),
      imageUrl: query.get('imageUrl'),
      sort: Math.max(-1, ...others.map(({ value }) => value.sort)) + 1,
      status: 1,
    };
    this.store.put(kind, userId, `${collection.id}`, collection);
    return success(collection);
  }

  #sync(kind: string, { userId }: User, changes: Partial<Collection>[]): object {
    for (const { id, name, sort, status } of changes) {
      const old = this.store.get<Collection>(kind, userId, `${id}`);
      if (!old) continue;
      this.store.put(kind, userId, `${id}`, {
        ...old,
        name: name ?? old.name,
        sort: sort ?? old.sort,
        status: status ?? old.status,
      });
    }
    return success();
  }

  #rename({ userId }: User, { query }: Call): object {
    const id = query.get('collectionId') ?? '';
    const old = this.store.get<Collection>('musicCollection', userId, id);
    if (!old) return refusal('歌单不存在', 404);
    this.store.put('musicCollection', userId, id, {
      ...old,
      name: query.get('name') ?? old.name,
      desc: query.get('desc') ?? old.desc,
      imageUrl: query.get('imageUrl') ?? old.imageUrl,
    });
    return success();
  }

  #page(kind: string, user: User, query: URLSearchParams): object {
    const items = itemsOf(kind, query.get('collectionId') ?? '');
    const { offset, limit } = pageOf(query);
    const total = this.store.count(items, user.userId);
    return success({
      records: valuesOf(this.store, items, user, { offset, limit }),
      total,
      size: limit,
      current: offset / limit + 1,
      pages: Math.ceil(total / limit),
    });
  }
}

function itemsOf(kind: string, collectionId: string | number): string {
  return `${kind}/${collectionId}`;
}
