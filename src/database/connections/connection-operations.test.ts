/*
 * Exercises the connection operations through a repository on an in-memory database: how saves
 * treat an existing id, how deletes depend on the server, how a media server is looked up across
 * kinds, and what the JSON forms contain. The small builders fix all values but the ones a test is
 * about.
 */
import { beforeEach, expect, it } from 'vitest';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { openMemoryDatabase } from '../testing/open-memory-database';
import { recordingMirror } from '../testing/recording-mirror';
import { EmbyConnectionEntity } from './emby-connection-entity';
import { SmbConnectionEntity } from './smb-connection-entity';
import { WebDavConnection } from './web-dav-connection';

const server = (id: string, name = id) =>
  EmbyConnectionEntity.create({ id, name, scheme: 'http', host: 'h', port: 1, createdAt: 1 });
/**
 * The id is the same for every share, so a second save meets the row of the first.
 */
const share = (name: string) =>
  SmbConnectionEntity.create({ id: 's', name, ip: 'i', sharePath: '/', createdAt: 1 });
const dav = (name: string) =>
  WebDavConnection.create({ id: 'd', name, url: 'u', password: 'p', createdAt: 1 });

beforeEach(() => setHost(new MemoryHost()));

it('replaces a share with the same id, but never a WebDAV server', async () => {
  const { repository } = await openMemoryDatabase();
  expect(await repository.saveSmbConnection(share('old'))).toBeGreaterThan(0);
  expect(await repository.saveSmbConnection(share('new'))).toBeGreaterThan(0);
  expect(await repository.getAllSmbConnections()).toEqual([share('new')]);
  expect(await repository.saveWebDavConnection(dav('old'))).toBeGreaterThan(0);
  // The strict insert fails on the id "d"; the operation turns that into 0 and the old row stays.
  expect(await repository.saveWebDavConnection(dav('new'))).toBe(0);
  expect(await repository.getWebDavConnection('d')).toEqual(dav('old'));
});

it('asks the server to drop its copy first, and keeps the connection when that fails', async () => {
  // This mirror notes each call and then rejects it as unreachable.
  const { mirror, calls } = recordingMirror(true);
  const { repository } = await openMemoryDatabase({ mirror });
  await repository.saveSmbConnection(share('a'));
  await repository.saveEmbyConnection(server('e'));
  await expect(repository.deleteSmbConnection('s', true)).rejects.toThrow('unreachable');
  await expect(repository.deleteEmbyConnection('e')).rejects.toThrow('unreachable');
  expect(await repository.getEmbyConnection('e')).not.toBeNull();
  expect(calls).toEqual([
    'deleteResourceLibraryAccount s samba',
    'deleteResourceLibraryAccount e emby',
  ]);
  // Without the server step the delete goes through even though the mirror would fail.
  await repository.deleteSmbConnection('s', false);
  // The row is gone by now, so the server is not asked and the failing mirror does no harm; the
  // count of calls stays at two.
  await repository.deleteSmbConnection('s', true);
  expect(await repository.getAllSmbConnections()).toEqual([]);
  expect(calls).toHaveLength(2);
});

it('finds a media server of any kind, the named kind first', async () => {
  const { repository } = await openMemoryDatabase();
  await repository.saveEmbyConnection(server('both', 'of emby'));
  await repository.saveJellyfinConnection(server('both', 'of jellyfin'));
  await repository.saveFlybullConnection(server('one', 'of flybull'));
  const find = async (id: string, kind: string) => {
    const found = await repository.getMediaServerConnection(id, kind);
    return found && [found.name, found.serviceType];
  };
  // The kind is matched without regard to case.
  expect(await find('both', 'Jellyfin')).toEqual(['of jellyfin', 'jellyfin']);
  // No Flybull row has this id, so the search falls back to Emby, whose rows carry no service
  // type.
  expect(await find('both', 'flybull')).toEqual(['of emby', undefined]);
  expect(await find('one', 'emby')).toEqual(['of flybull', 'flybull']);
  expect(await find('none', 'emby')).toBeNull();
});

it('writes connections in the form that the server keeps', () => {
  // Compared as text, so the order of the fields counts as well as the name created_at.
  expect(JSON.stringify(WebDavConnection.toJson(dav('n')))).toBe(
    '{"id":"d","name":"n","url":"u","username":null,"password":"p","token":null,"created_at":1,"path":null}',
  );
  expect(Object.entries(EmbyConnectionEntity.toJson(server('e'))).at(-1)).toEqual([
    'serviceType',
    null,
  ]);
});
