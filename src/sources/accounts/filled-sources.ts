import type { DatabaseRepository } from '../../database/database-repository';
import { sourceKinds } from './source-kinds';

/** A source of which a library holds something. */
export interface FilledSource {
  readonly name: string;
  readonly icon: string;
  readonly type: string;
  /** Of a share; the others have no connections. */
  readonly connectionId: string | null;
}

/** In the order of all sources; `holds` says whether the library has anything of one. */
export async function filledSources(
  repository: DatabaseRepository,
  holds: (type: string, connectionId: string | null) => Promise<boolean>,
): Promise<FilledSource[]> {
  const places: FilledSource[] = [];
  for (const kind of sourceKinds) {
    const { type, icon, family, label } = kind;
    if (family === 'share') {
      for (const { id, name } of await kind.connected(repository)) {
        if (id) places.push({ name, icon, type, connectionId: id });
      }
    } else if (family !== 'server') {
      const name = family === 'phone' ? '本机文件' : label;
      places.push({ name, icon, type, connectionId: null });
    }
  }
  const filled = await Promise.all(places.map((place) => holds(place.type, place.connectionId)));
  return places.filter((_, index) => filled[index]);
}
