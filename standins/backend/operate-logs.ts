import type { Store } from '../frame/store';

export interface OperateLog {
  operateType: string;
  deviceType: string;
  /** The source concerned; both texts are empty for the whole library. */
  about: { type: string; appUserId: string };
  pathList: string[];
}

/** Notes what a device did, so that the user's other devices can do the same. */
export function logOperation(
  store: Store,
  userId: string,
  operateType: string,
  deviceType: string,
  { type, appUserId }: OperateLog['about'],
  pathList: string[],
): void {
  const log: OperateLog = { operateType, deviceType, about: { type, appUserId }, pathList };
  store.put('operate-log', userId, crypto.randomUUID(), log);
}

/** Notes what a phone asked to delete from one of its libraries. */
export function logDeletion(
  store: Store,
  userId: string,
  query: URLSearchParams,
  pathList: string[],
): void {
  const operateType = query.get('operateType') ?? '';
  const deviceType = query.get('deviceType') ?? '';
  logOperation(store, userId, operateType, deviceType, sourceOf(query), pathList);
}

/** The source that a request is about. */
export function sourceOf(query: URLSearchParams): OperateLog['about'] {
  return { type: query.get('scraperType') ?? '', appUserId: query.get('appUserId') ?? '' };
}

/** The logs of these kinds after a version; without a source, those of all sources. */
export function readOperations(
  store: Store,
  userId: string,
  after: number,
  operateTypes: string[],
  source: { type: string | null; appUserId: string | null },
): object[] {
  return store
    .list<OperateLog>('operate-log', userId, { after })
    .filter(
      ({ value }) =>
        operateTypes.includes(value.operateType) &&
        (source.type === null || value.about.type === source.type) &&
        (source.appUserId === null || value.about.appUserId === source.appUserId),
    )
    .map(({ version, value }) => ({
      scraperType: value.about.type,
      appUserId: value.about.appUserId,
      operateType: value.operateType,
      version,
      pathList: value.pathList,
      deviceType: value.deviceType,
    }));
}
