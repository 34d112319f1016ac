import type { Call } from '../frame/server';
import type { Range, Store } from '../frame/store';
import type { User } from './accounts';
import { refusal, success } from './envelope';
import type { MediaApi } from './media-api';
import { logDeletion, readOperations, sourceOf } from './operate-logs';
import { libraryRow, type Report } from './titles/library-row';
import { searchRecord } from './titles/records';
import type { Titles } from './titles/titles';

/** A file that a scan asks about. */
interface ScanItem {
  path: string;
  thirdPartId: string | null;
  mediaType: string | null;
  connectionId: string | null;
}

/** The lookups keep their own code for success. */
const FOUND = 0;

/** Scan results: what files are, and what each user's library holds, for all of their devices. */
export class Library {
  constructor(
    api: MediaApi,
    private store: Store,
    private titles: Titles,
    private addToCollection: (user: User, collectionId: number, reports: Report[]) => void,
  ) {
    const path = '/mediaplay/media/';
    api.forUser('POST', `${path}scraperMedia`, (_, call) => this.#recognise(call));
    api.forUser('POST', `${path}searchByPage`, (_, call) => this.#search(call));
    api.forUser('POST', `${path}reportScraperResults`, (user, call) => this.#report(user, call));
    api.forUser('POST', `${path}getScraperResults`, (user, call) => this.#results(user, call));
    api.forUser('POST', `${path}updateScraperResults`, (user, call) => this.#update(user, call));
    api.forUser('POST', `${path}deleteScraperResults`, (user, call) => this.#delete(user, call));
    api.forUser('POST', `${path}getUserOperateLogs`, (user, call) => this.#operations(user, call));
    api.forUser('POST', `${path}reportScraperPathRecords`, (user, call) => {
      const folders = call.json<Record<string, string>[]>();
      const entries = folders.map(
        (one) => [`${one.type}/${one.appUserId}/${one.folderId}`, one] as const,
      );
      store.putMany('tracked-folder', user.userId, entries);
      return success();
    });
    api.forUser('GET', `${path}getScraperPathRecordPage`, (user, { query }) =>
      success(valuesOf(store, 'tracked-folder', user, pageOf(query)), {
        total: store.count('tracked-folder', user.userId),
      }),
    );
  }

  #recognise({ json, address }: Call): object {
    const items = json<ScanItem[]>();
    const found = this.titles.recognise(items);
    const data = items.map(({ path, thirdPartId, connectionId }, index) => {
      const match = found[index];
      return {
        mediaResult: match ? searchRecord(match.title, address, match.file) : null,
        path,
        thirdPartId,
        connectionId,
      };
    });
    return { ...success(data), code: FOUND };
  }

  #search({ json, address }: Call): object {
    const { name } = json<{ name: string }>();
    const results = this.titles.search(name ?? '').map((title) => searchRecord(title, address));
    const resultList = [{ name, mediaInfo: { results } }];
    return { code: 200, message: '操作成功', success: true, resultList };
  }

  #report(user: User, { json, query }: Call): object {
    const reports = json<Report[]>();
    const entries = reports.map((report) => [report.path, report] as const);
    this.store.putMany(resultKind(query), user.userId, entries);
    const collectionId = Number(query.get('collectionId'));
    if (collectionId) this.addToCollection(user, collectionId, reports);
    return success();
  }

  #results({ userId }: User, { query, address }: Call): object {
    const kind = resultKind(query);
    const after = Number(query.get('version') ?? 0);
    const rows = this.store
      .list<Report>(kind, userId, { after, ...pageOf(query) })
      .map(({ value, version }) => libraryRow(value, version, this.titles, address));
    return success(rows, { total: this.store.count(kind, userId, after) });
  }

  #update({ userId }: User, { json, query, address }: Call): object {
    const path = query.get('path') ?? '';
    const report = { ...json<Report>(), path };
    if (!path) return refusal('参数缺失');
    const version = this.store.put(resultKind(query), userId, path, report);
    const row = libraryRow(report, version, this.titles, address);
    // A match that nobody knows here: the phone keeps what it has.
    return success(row.overview === undefined ? null : row);
  }

  #delete({ userId }: User, { json, query }: Call): object {
    const paths = json<string[]>();
    const operateType = query.get('operateType') ?? '';
    if (operateType === 'allDelete') this.store.removeKinds('result/', userId);
    for (const path of paths) {
      if (operateType === 'pathDelete') this.store.removeBelow(resultKind(query), userId, path);
      else this.store.remove(resultKind(query), userId, path);
    }
    logDeletion(this.store, userId, query, paths);
    return success();
  }

  #operations({ userId }: User, { query }: Call): object {
    const types = (query.get('operateType') ?? '').split(',');
    const after = Number(query.get('version') ?? 0);
    const logs = readOperations(this.store, userId, after, types, {
      type: query.get('scraperType'),
      appUserId: query.get('appUserId'),
    });
    const { offset, limit } = pageOf(query);
    return success(logs.slice(offset, offset + limit), { total: logs.length });
  }
}

/** Each source of a user has results of its own. */
function resultKind(query: URLSearchParams): string {
  const { type, appUserId } = sourceOf(query);
  return `result/${type}/${appUserId}`;
}

/** Which slice of a list a page is; pages are counted from 1. */
export function pageOf(query: URLSearchParams): { offset: number; limit: number } {
  const limit = Number(query.get('pageSize') ?? 100);
  return { offset: (Number(query.get('page') ?? 1) - 1) * limit, limit };
}

export function valuesOf<T>(store: Store, kind: string, { userId }: User, range?: Range): T[] {
  return store.list<T>(kind, userId, range).map(({ value }) => value);
}
