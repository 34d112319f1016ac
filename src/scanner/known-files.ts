import type { DatabaseRepository } from '../database/database-repository';
import type { ScanRequest } from './scan-request';

const AT_ONCE = 2000;

export type KnownFilesLibrary = Pick<
  DatabaseRepository,
  'getMediaTypesByPath' | 'getKnownMusicPaths'
>;

/** Of these keys, those that the library has and the scan therefore leaves alone. */
export async function knownFiles(
  library: KnownFilesLibrary,
  { source, contentType, isRestart }: ScanRequest,
  keys: readonly string[],
): Promise<Set<string>> {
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
