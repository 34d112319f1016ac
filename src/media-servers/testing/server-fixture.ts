/*
 * Starts a media server for one test and logs the app's own repository in there. The order
 * matters: the server must listen before its address can be taken apart, and the login must bring
 * the id and the token that the connection is built from. The control returned with them is made
 * for the same address.
 */
import { onTestFinished } from 'vitest';
import { StandinControl } from '../../../standins/frame/control';
import { Store } from '../../../standins/frame/store';
import { makeMediaServer } from '../../../standins/media-servers/media-server';
import type { ServerKind } from '../../../standins/media-servers/server-kinds';
import { fetched } from '../../backend/backend-fixture';
import { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { EmbyRepositoryImpl } from '../emby-repository-impl';

/**
 * The server is made with this pair and the app logs in with it, so the two agree.
 */
export const login = { username: 'anna', password: 'geheim' };

/** A running server of this kind, and the app's own client, logged in there. */
export async function startMediaServer(kind: ServerKind, phone: { model?: string } = {}) {
  const store = new Store();
  const server = makeMediaServer({ kind, store, ...login });
  const address = await server.listen();
  // Registered before the login, which can still fail, so that server and store are closed then,
  // too.
  onTestFinished(async () => {
    await server.close();
    store.close();
  });
  const host = new MemoryHost({ http: fetched });
  // `phone` is spread last, so a test can replace the model; any method but 'info' gets the
  // version.
  host.handle('host.device', (method) =>
    method === 'info' ? { model: 'Phone', id: 'i-1', ...phone } : { version: '2.1.0' },
  );
  setHost(host);
  const { hostname, port } = new URL(address);
  const place = { scheme: 'http', host: hostname, port: Number(port), serviceType: kind };
  const repository = new EmbyRepositoryImpl(host.device);
  const { id: userId, accessToken } = await repository.logIn(place, login);
  const connection: EmbyConnectionEntity = {
    ...EmbyConnectionEntity.create({ ...place, id: kind, name: kind, createdAt: 1 }),
    ...{ userId, accessToken, serviceType: kind },
  };
  return { host, repository, place, connection, control: new StandinControl(address) };
}
