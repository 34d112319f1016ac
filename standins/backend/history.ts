import type { Call } from '../frame/server';
import type { Range, Store } from '../frame/store';
import type { User } from './accounts';
import { refusal, success } from './envelope';
import { pageOf, valuesOf } from './library';
import type { MediaApi } from './media-api';
import { logOperation } from './operate-logs';

interface Kind {
  /** In the names of the operations and of the stored documents. */
  name: 'Media' | 'Music';
  /** What other devices are told when one entry, or all of them, went. */
  deletedOne: string;
  deletedAll: string;
}

const kinds: Kind[] = [
  { name: 'Media', deletedOne: 'historyDelete', deletedAll: 'historyAllDelete' },
  { name: 'Music', deletedOne: 'musicHistoryDelete', deletedAll: 'musicHistoryAllDelete' },
];

interface Watched {
  mediaPath: string;
  type?: string;
  scraperType?: string;
  appUserId?: string;
  createdAt: number;
}

/** What users played and what they like, of videos and of music. */
export class History {
  constructor(
    api: MediaApi,
    private store: Store,
  ) {
    const path = '/mediaplay/media/';
    for (const kind of kinds) {
      const { name } = kind;
      const history = `${name}History`;
      const favorite = `${name}Favorite`;
      api.forUser('GET', `${path}get${history}Page`, (user, { query }) =>
        this.#page(history, user, { ...pageOf(query), isNewestFirst: true }),
      );
      api.forUser('POST', `${path}saveOrUpdate${history}`, (user, { json }) =>
        this.#save(history, user, json()),
      );
      api.forUser('DELETE', `${path}delete${history}`, (user, call) =>
        this.#deleteHistory(kind, user, call),
      );
      api.forUser('GET', `${path}get${favorite}Page`, (user, { query }) =>
        this.#page(favorite, user, pageOf(query)),
      );
      api.forUser('POST', `${path}saveOrUpdate${favorite}`, (user, { query }) =>
        this.#save(favorite, user, Object.fromEntries(query)),
      );
      api.forUser('DELETE', `${path}delete${favorite}`, ({ userId }, { query }) => {
        store.remove(favorite, userId, query.get('mediaPath') ?? '');
        return success();
      });
    }
    api.forUser('GET', '/mediaplay/api/play/sevenDayRecords', (user) => success(this.#days(user)));
  }

  #page(kind: string, user: User, range: Range): object {
    const total = this.store.count(kind, user.userId);
    return success(valuesOf(this.store, kind, user, range), { total });
  }

  #save(kind: string, { userId }: User, entry: Partial<Watched>): object {
    const { mediaPath } = entry;
    if (!mediaPath) return refusal('参数缺失');
    const old = this.store.get<Watched>(kind, userId, mediaPath);
    const updatedAt = Date.now();
    const createdAt = old?.createdAt ?? updatedAt;
    this.store.put(kind, userId, mediaPath, { ...entry, createdAt, updatedAt });
    return success();
  }

  /** Only what was there is told to the other devices: they delete here too, and would do so for ever. */
  #deleteHistory(
    { name, deletedOne, deletedAll }: Kind,
    { userId }: User,
    { query }: Call,
  ): object {
    const kind = `${name}History`;
    const path = query.get('mediaPath') ?? '';
    const all = query.get('deleteFlag') === '2';
    const old = all ? undefined : this.store.get<Watched>(kind, userId, path);
    if (!(all ? this.store.count(kind, userId) : old)) return success();
    this.store.remove(kind, userId, all ? undefined : path);
    const source = {
      type: old?.scraperType ?? old?.type ?? '',
      appUserId: old?.appUserId ?? '',
    };
    logOperation(
      this.store,
      userId,
      all ? deletedAll : deletedOne,
      'phone',
      source,
      all ? [] : [path],
    );
    return success();
  }

  /** How long somebody watched on each of the last seven days, in seconds. */
  #days(user: User): object[] {
    const watched = valuesOf<{ watchedAt: number; watchDuration: number }>(
      this.store,
      'MediaHistory',
      user,
    );
    return Array.from({ length: 7 }, (_, ago) => {
      const date = dayOf(Date.now() - ago * 86_400_000);
      const time = watched
        .filter(({ watchedAt }) => dayOf(watchedAt) === date)
        .reduce((sum, { watchDuration }) => sum + Math.floor(watchDuration / 1000), 0);
      return { id: ago + 1, type: 'child', time, date, createTime: date, updateTime: date };
    });
  }
}

function dayOf(time: number): string {
  return new Date(time + 8 * 3_600_000).toISOString().slice(0, 10);
}
