import { hurry, type Pause, whenIdle } from './give-way';

/**
 * Works something out once for each list, and keeps it as long as somebody shows the list. `prepare`
 * does it ahead of the user, while nothing else happens; when he comes before it is done, it hurries.
 */
export function oncePerList<List extends object, T>(
  work: (list: List, pause: Pause) => Promise<T>,
) {
  const known = new WeakMap<List, Promise<T>>();
  const awaited = new WeakSet<List>();
  const find = (list: List): Promise<T> => {
    let result = known.get(list);
    if (!result) {
      result = work(list, () => (awaited.has(list) ? hurry() : whenIdle()));
      known.set(list, result);
      result.catch(() => known.delete(list));
    }
    return result;
  };
  const get = (list: List): Promise<T> => {
    awaited.add(list);
    return find(list);
  };
  return { get, prepare: find };
}
