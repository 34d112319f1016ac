import type { Route } from '../../app/route';
import { CryptoUtils } from '../../base/crypto-utils';
import { NfsConnectionEntity } from '../../database/connections/nfs-connection-entity';
import { SmbConnectionEntity } from '../../database/connections/smb-connection-entity';
import type { DatabaseRepository } from '../../database/database-repository';
import { type BrowseShareArgs, NfsShowRoute, SambaShowRoute } from '../../routes/routes';
import { ZelDeviceUtils } from '../../sources/shares/zel-device-utils';

/** What can be typed; a share without a login leaves three of them empty. */
export interface ShareFields {
  readonly name: string;
  readonly ip: string;
  readonly domain: string;
  readonly username: string;
  readonly password: string;
  readonly sharePath: string;
}

/** A stored connection; NFS knows no login. */
type StoredShare = Pick<ShareFields, 'name' | 'ip' | 'sharePath'> & {
  readonly [Key in 'domain' | 'username' | 'password']?: string | null;
};

/** Where a form differs from the other. */
export interface ShareForm {
  /** At the backend. */
  readonly type: string;
  /** In the texts of the page. */
  readonly label: string;
  readonly firstName: string;
  readonly hasLogin: boolean;
  /** Newest first. */
  all(repository: DatabaseRepository): Promise<readonly StoredShare[]>;
  find(repository: DatabaseRepository, id: string): Promise<StoredShare | null>;
  shares(fields: ShareFields): Promise<readonly string[]>;
  /** What lies in a share, named as the server names it. */
  list(fields: ShareFields, share: string): Promise<readonly unknown[]>;
  pathOf(share: string): string;
  idOf(fields: ShareFields): string;
  /** A row for the database, which answers 0 when it could not store it. */
  row(id: string, fields: ShareFields): ShareRow;
  browse(args: Omit<BrowseShareArgs, 'isScraper'>): Route;
}
interface ShareRow {
  /** The whole row, as the backend keeps it. */
  readonly json: object;
  save(repository: DatabaseRepository): Promise<number>;
}

export const smbForm: ShareForm = {
  type: 'samba',
  label: 'SMB',
  firstName: '我的SMB',
  hasLogin: true,
  all: (repository) => repository.getAllSmbConnections(),
  find: (repository, id) => repository.getSmbConnection(id),
  shares: (fields) => ZelDeviceUtils.getZelSmbShareFolders(placeOf(fields)),
  list: (fields, share) => ZelDeviceUtils.getZelSmbFileList(placeOf(fields), share),
  pathOf: (share) => (share.startsWith('/') ? share : `/${share}`).replace(/\/$/, ''),
  idOf: ({ ip, domain, username, sharePath }) =>
    CryptoUtils.md5String(ip + domain + username + sharePath),
  row(id, fields) {
    const row = SmbConnectionEntity.create({ ...fields, id, createdAt: Date.now() });
    const save = (repository: DatabaseRepository) => repository.saveSmbConnection(row);
    return { json: SmbConnectionEntity.toJson(row), save };
  },
  browse: SambaShowRoute,
};

export const nfsForm: ShareForm = {
  type: 'nfs',
  label: 'NFS',
  firstName: '我的NFS',
  hasLogin: false,
  all: (repository) => repository.getAllNfsConnections(),
  find: (repository, id) => repository.getNfsConnection(id),
  shares: ({ ip }) => ZelDeviceUtils.getZelNfsShareFolders(ip),
  list: ({ ip }, share) => ZelDeviceUtils.getZelNfsFileList(ip, share),
  pathOf: (share) => share,
  idOf: ({ ip, sharePath }) => CryptoUtils.md5String(ip + sharePath),
  row(id, { name, ip, sharePath }) {
    const row = NfsConnectionEntity.create({ id, name, ip, sharePath, createdAt: Date.now() });
    const save = (repository: DatabaseRepository) => repository.saveNfsConnection(row);
    return { json: NfsConnectionEntity.toJson(row), save };
  },
  browse: NfsShowRoute,
};

function placeOf({ ip, domain, username, password }: ShareFields) {
  return { ip, domain, username, password };
}
