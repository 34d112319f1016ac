import type { Host } from '../host/host';

/** For log-out: the user's addresses are not to be used any more. What has arrived stays. */
export async function stopDownloads({ downloads }: Pick<Host, 'downloads'>): Promise<void> {
  for (const { path } of await downloads.running()) await downloads.stop(path);
}
