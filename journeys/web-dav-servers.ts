/*
 * Offers the WebDAV servers the journeys run against, each with a start function that serves a
 * folder under the same `login`. The servers close through `onTestFinished`, so they can be
 * started only while a test runs.
 */
import { onTestFinished } from 'vitest';
import { startStandardWebDav } from '../scripts/standard-web-dav';
import { makeFileListServer } from '../standins/file-list/file-list-server';

/**
 * Chosen to break careless escaping: Basic authentication splits at the first colon, so the
 * password may hold one, while `%`, `#` and the space need encoding in an address.
 */
export const login = { username: 'anna@home', password: 'pa:ss #1%;密' };

/** Serves a folder until the test ends; answers the port. */
type StartServer = (folder: string) => Promise<string>;

/**
 * The first element completes the test's title in place of `%s`.
 */
export const webDavServers: [name: string, start: StartServer][] = [
  ['with a file list of its own', startFileList],
  ['that speaks standard WebDAV', startStandard],
];

async function startFileList(folder: string): Promise<string> {
  const server = makeFileListServer({ ...login, folder });
  onTestFinished(() => server.close());
  return new URL(await server.listen()).port;
}

async function startStandard(folder: string): Promise<string> {
  const server = await startStandardWebDav(folder, login);
  onTestFinished(server.close);
  return server.port;
}
