/*
 * Offers listing, lookup, saving and deleting for each kind of connection, plus one lookup across
 * the media servers. Reads go straight to the table's data access object. A delete that includes
 * the server first looks the row up, then asks the mirror to drop its copy, and only then removes
 * the row. Failed saves of shares and WebDAV servers become 0, while those of media servers
 * reject.
 */
import type { DatabaseContext } from '../database-context';
import type { EmbyConnectionEntity } from './emby-connection-entity';
import { FlybullConnectionEntity } from './flybull-connection-entity';
import { JellyfinConnectionEntity } from './jellyfin-connection-entity';
import type { NfsConnectionEntity } from './nfs-connection-entity';
import type { SmbConnectionEntity } from './smb-connection-entity';
import type { WebDavConnection } from './web-dav-connection';

/** Sources that the user connects by address. Lists come newest first, except Feiniu's. */
export function connectionOperations({ database, mirror }: DatabaseContext) {
  const smb = database.smbConnectionDao;
  const nfs = database.nfsConnectionDao;
  const webDav = database.webDavConnectionDao;
  const emby = database.embyConnectionDao;
  const jellyfin = database.jellyfinConnectionDao;
  const flybull = database.flybullConnectionDao;

  /** When the server keeps its copy, the connection stays here too: the user can try again. */
  async function dropServerCopy(known: unknown, id: string, type: string): Promise<void> {
    // An id with no local row makes no request, so repeating a finished delete works even when the
    // server is unreachable. A rejection passes through to the caller and stops the delete there.
    if (known) await mirror.deleteResourceLibraryAccount(id, type);
  }

  // Keyed by lower-case kind. Each lookup answers in the Emby shape, or null when its table has no
  // such id; rows from the Emby table itself get no serviceType.
  const findMediaServer: Record<string, (id: string) => Promise<EmbyConnectionEntity | null>> = {
    emby: (id) => emby.getConnectionById(id),
    async jellyfin(id) {
      const row = await jellyfin.getConnectionById(id);
      // A missing row passes on as null instead of being converted.
      return row && JellyfinConnectionEntity.toEmbyConnectionEntity(row);
    },
    async flybull(id) {
      const row = await flybull.getConnectionById(id);
      return row && FlybullConnectionEntity.toEmbyConnectionEntity(row);
    },
  };

  return {
    getAllSmbConnections: () => smb.getAllConnections(),
    getSmbConnection: (id: string) => smb.getConnectionById(id),
    /** Answers SQLite's id of the row, or 0 when it could not be stored. */
    saveSmbConnection: (connection: SmbConnectionEntity) =>
      orZero('saveSmbConnection', smb.insertConnection(connection)),
    async deleteSmbConnection(id: string, deleteFromServer: boolean): Promise<number> {
      // The row has to be read before it is deleted, since its presence decides whether the server
      // is told.
      if (deleteFromServer) await dropServerCopy(await smb.getConnectionById(id), id, 'samba');
      await smb.deleteConnectionById(id);
      // The number carries no information: it is 0 whether or not a row was there.
      return 0;
    },

    getAllNfsConnections: () => nfs.getAllConnections(),
    getNfsConnection: (id: string) => nfs.getConnectionById(id),
    saveNfsConnection: (connection: NfsConnectionEntity) =>
      orZero('saveNfsConnection', nfs.insertConnection(connection)),
    async deleteNfsConnection(id: string, deleteFromServer: boolean): Promise<number> {
      if (deleteFromServer) await dropServerCopy(await nfs.getConnectionById(id), id, 'nfs');
      await nfs.deleteConnectionById(id);
      return 0;
    },

    getAllWebDavConnections: () => webDav.getAllWebDavConnections(),
    getWebDavConnection: (id: string) => webDav.getWebDavConnection(id),
    /** Also answers 0, and changes nothing, when there is a connection with this id. */
    saveWebDavConnection: (connection: WebDavConnection) =>
      orZero('saveWebDavConnection', webDav.insertWebDavConnection(connection)),
    async deleteWebDavConnection(id: string, deleteFromServer: boolean): Promise<void> {
      if (deleteFromServer)
        await dropServerCopy(await webDav.getWebDavConnection(id), id, 'webdav');
      await webDav.deleteWebDavConnectionById(id);
    },

    getAllEmbyConnections: (): Promise<EmbyConnectionEntity[]> => emby.getAllConnections(),
    getEmbyConnection: (id: string): Promise<EmbyConnectionEntity | null> =>
      emby.getConnectionById(id),
    // Not wrapped like the saves above: a failure reaches the caller as a rejection.
    saveEmbyConnection: (connection: EmbyConnectionEntity) => emby.insertConnection(connection),
    // Unlike for shares and WebDAV, leaving out the flag includes the server.
    async deleteEmbyConnection(id: string, deleteFromServer = true): Promise<void> {
      if (deleteFromServer) await dropServerCopy(await emby.getConnectionById(id), id, 'emby');
      await emby.deleteConnectionById(id);
    },

    getAllJellyfinConnections: () => jellyfin.getAllConnections(),
    getJellyfinConnection: (id: string) => jellyfin.getConnectionById(id),
    saveJellyfinConnection: (connection: JellyfinConnectionEntity) =>
      jellyfin.insertConnection(connection),
    async deleteJellyfinConnection(id: string, deleteFromServer = true): Promise<void> {
      if (deleteFromServer)
        await dropServerCopy(await jellyfin.getConnectionById(id), id, 'jellyfin');
      await jellyfin.deleteConnectionById(id);
    },

    getAllFlybullConnections: () => flybull.getAllConnections(),
    getFlybullConnection: (id: string) => flybull.getConnectionById(id),
    async saveFlybullConnection(connection: FlybullConnectionEntity): Promise<number> {
      await flybull.insertConnection(connection);
      // A fixed 1 for success instead of SQLite's row id; a failed insert rejects before this.
      return 1;
    },
    async deleteFlybullConnection(id: string, deleteFromServer = true): Promise<void> {
      if (deleteFromServer)
        await dropServerCopy(await flybull.getConnectionById(id), id, 'flybull');
      await flybull.deleteConnectionById(id);
    },

    /** Any kind of media server in one shape; the given kind is only where to look first. */
    async getMediaServerConnection(id: string, kind: string): Promise<EmbyConnectionEntity | null> {
      const first = kind.toLowerCase();
      // Sorting is stable, so only the named kind moves: "Flybull" gives flybull, emby, jellyfin.
      // An unknown kind equals none of them and leaves the order as written.
      const kinds = ['emby', 'jellyfin', 'flybull'].sort(
        (a, b) => Number(b === first) - Number(a === first),
      );
      // One table after the other, stopping at the first hit. When two tables share an id, the
      // order decides which connection is returned.
      for (const each of kinds) {
        const connection = await findMediaServer[each]!(id);
        if (connection) return connection;
      }
      return null;
    },
  };
}

/**
 * The insert is already running when it is passed in. Both inserts used here are async functions,
 * so even an error while building the statement arrives as a rejection and is caught.
 */
async function orZero(operation: string, saving: Promise<number>): Promise<number> {
  try {
    // The await must stay inside the try; returning the bare promise would let a rejection skip
    // the catch.
    return await saving;
  } catch (error) {
    console.log(`${operation}失败: ${error}`);
    return 0;
  }
}
