/*
 * Builds the six orders for a list of albums or artists: by time, name and size, each in both
 * directions. The name goes into the keys, so 'album' gives album_az and album_za.
 */
import { type Comparison, compareTexts, reversed } from '../../base/compare';
import { latestMs } from '../songs/song-groups';

interface Group {
  readonly tracks: readonly { readonly createdAt: number | null }[];
}

/** The orders of albums or artists; each page has its own words for the names. */
export function groupOrders<G extends Group, Name extends string>(
  name: Name,
  label: string,
  nameOf: (group: G) => string,
) {
  // Lower case on both sides, so that "abba" and "ABBA" count as the same name.
  const byName: Comparison<G> = (one, other) =>
    compareTexts(nameOf(one).toLowerCase(), nameOf(other).toLowerCase());
  // Ascending: times of 100 and 300 give -200, so the older group comes first, and reversed puts
  // the newer one there.
  const byTime: Comparison<G> = (one, other) => latestMs(one) - latestMs(other);
  const bySize: Comparison<G> = (one, other) => one.tracks.length - other.tracks.length;
  return [
    { key: 'added_desc', label: '更新时间(新→旧)', compare: reversed(byTime) },
    { key: 'added_asc', label: '更新时间(旧→新)', compare: byTime },
    { key: `${name}_az`, label: `按${label}(A-Z)`, compare: byName },
    { key: `${name}_za`, label: `按${label}(Z-A)`, compare: reversed(byName) },
    { key: 'tracks_desc', label: '曲目数量(多→少)', compare: reversed(bySize) },
    { key: 'tracks_asc', label: '曲目数量(少→多)', compare: bySize },
  ] as const;
}
