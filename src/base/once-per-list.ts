import { giveWay, whenIdle } from './give-way';

/**
 * Works something out once for each list, and keeps it as long as somebody shows the list. `prepare`
 * does it ahead of the user, while nothing else happens.
 */
export function oncePerList<List extends object, T>(
  work: (list: List, pause: typeof giveWay) => Promise<T>,
) {
  const known = new WeakMap<List, Promise<T>>();
  const get = (list: List, pause = giveWay): Promise<T> => {
    let result = known.get(list);
    if (!result) {
      result = work(list, pause);
      known.set(list, result);
      result.catch(() => known.delete(list));
    }
    return result;
  };
  return { get, prepare: (list: List) => get(list, whenIdle) };
}
