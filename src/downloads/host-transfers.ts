import type { Host } from '../host/host';

type Transfers = Pick<Host, 'downloads'>;

/** The files that the host is fetching, by their place on the phone. */
export async function runningPaths({ downloads }: Transfers): Promise<ReadonlySet<string>> {
  return new Set((await downloads.running()).map(({ path }) => path));
}

/** For log-out: the user's addresses are not to be used any more. What has arrived stays. */
export async function stopDownloads(host: Transfers): Promise<void> {
  for (const path of await runningPaths(host)) await host.downloads.stop(path);
}
