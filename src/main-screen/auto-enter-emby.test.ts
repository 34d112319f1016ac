/*
 * Checks the automatic entry with a host in memory, a spy in place of the router's push and a
 * connection test that fails for one host.
 */
import { expect, test, vi } from 'vitest';
import { appRouter } from '../app/navigator';
import { setAutoEnterEmby } from '../app/preferences';
import { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { maybeAutoEnterEmby } from './auto-enter-emby';

test('the first server that answers is entered, once', async () => {
  setHost(new MemoryHost());
  await setAutoEnterEmby(true);
  const push = vi.spyOn(appRouter, 'push').mockResolvedValue(undefined);
  const server = (id: string, accessToken: string | null) =>
    EmbyConnectionEntity.create({
      ...{ id, name: id, scheme: 'http', host: id, port: 1, createdAt: 1 },
      ...{ userId: 'u', accessToken },
    });
  // `down` has a token but does not answer, `loggedOut` is passed over for want of a token, and
  // `up` meets both conditions.
  const rows = [server('down', 't'), server('loggedOut', null), server('up', 't')];
  const services = {
    repository: { getAllEmbyConnections: async () => rows },
    servers: { testConnection: async ({ host }: { host: string }) => host !== 'down' },
    isPageOnTop: () => true,
  };
  await maybeAutoEnterEmby(services);
  // Finds the module's flag set and returns at once; a further test in this module would meet the
  // same flag.
  await maybeAutoEnterEmby(services);
  const entered = push.mock.calls.map(([{ args }]) => args);
  expect(entered).toEqual([{ connectionId: 'up', serviceType: 'emby' }]);
});
