import type { DatabaseRepository } from '../database/database-repository';
import type { SourceEntry } from '../sources/source-driver';
import type { ScanRequest } from './scan-request';

const AT_ONCE = 2000;

export type KnownFilesLibrary = Pick<
  DatabaseRepository,
  'getMediaTypesByPath' | 'getKnownMusicPaths' | 'getKnownFileIds'
>;

/** Of the entries' keys, those that the library has and the scan therefore leaves alone. */
export async function knownFiles(
  library: KnownFilesLibrary,
  request: ScanRequest,
  entries: readonly SourceEntry[],
  keys: readonly string[],
): Promise<Set<string>> {
  const { source, contentType, isRestart } = request;
  if (request.isTracked) return filesWithKnownIds(library, request, entries, keys);
  const refreshes = source.scan.refreshesKnownVideos;
  if (contentType === 'video' && refreshes && !isRestart) return new Set();

  const known = new Set<string>();
  for (let start = 0; start < keys.length; start += AT_ONCE) {
    const some = keys.slice(start, start + AT_ONCE);
    if (contentType === 'music') {
      for (const key of await library.getKnownMusicPaths(some)) known.add(key);
      continue;
    }
    for (const [key, mediaType] of await library.getMediaTypesByPath(some)) {
      // What is refreshed anyway is asked about again as long as nobody knows what it is.
      if (!refreshes || (mediaType ?? 'unknown') !== 'unknown') known.add(key);
    }
  }
  return known;
}

/** A file keeps its id when it is renamed, and whatever form the key of its row has. */
async function filesWithKnownIds(
  library: KnownFilesLibrary,
  { source, connectionId }: ScanRequest,
  entries: readonly SourceEntry[],
  keys: readonly string[],
): Promise<Set<string>> {
  const place = { scraperType: source.type, connectionId };
  const ids = entries.map(({ thirdPartId }) => thirdPartId);
  const known = await library.getKnownFileIds(place, ids);
  return new Set(keys.filter((_, index) => known.has(ids[index]!)));
}
