import type { NfsConnectionEntity } from '../../database/connections/nfs-connection-entity';
import type { SmbConnectionEntity } from '../../database/connections/smb-connection-entity';
import type { DatabaseRepository } from '../../database/database-repository';
import { type ScanLog, scanLog } from '../scan-log';
import { type SmbPlace, ZelDeviceUtils, type ZelFileEntity } from './zel-device-utils';

/** What differs between SMB and NFS. */
export interface ShareProtocol<Row extends ShareRow> {
  readonly type: string;
  readonly title: string;
  /** In messages and log lines of scans. */
  readonly name: string;
  /** In what the player is told. */
  readonly shortName: string;
  readonly scanLog: ScanLog;
  /** A chosen file that is named like an episode is reported as one. */
  readonly marksChosenEpisodes: boolean;
  /** What the user hears when a film has gone. */
  readonly missingFile: string;
  find(repository: ShareRepository, connectionId: string): Promise<Row | null>;
  /** `overAnyNetwork`: also without Wi-Fi. */
  list(row: Row, folder: string, overAnyNetwork: boolean): Promise<ZelFileEntity[]>;
  /** Where a file is, for players; the path follows. */
  address(row: Row, write: (login: string | null) => string): string;
}

export interface ShareRow {
  readonly ip: string;
  readonly sharePath: string;
}
export type ShareRepository = Pick<DatabaseRepository, 'getSmbConnection' | 'getNfsConnection'>;

export const smbShares: ShareProtocol<SmbConnectionEntity> = {
  type: 'samba',
  title: 'SMB网络存储',
  name: 'Samba',
  shortName: 'Samba',
  scanLog: scanLog('Samba'),
  marksChosenEpisodes: true,
  missingFile: '文件未找到，请检查Smb配置',
  find: (repository, id) => repository.getSmbConnection(id),
  list: (row, folder, overAnyNetwork) =>
    overAnyNetwork
      ? ZelDeviceUtils.getZelSmbFileListForEpisode(placeOf(row), folder)
      : ZelDeviceUtils.getZelSmbFileList(placeOf(row), folder),
  address: ({ ip, domain, username, password }, write) =>
    `smb://${write(domain)};${write(username)}:${write(password)}@${ip}`,
};

export const nfsShares: ShareProtocol<NfsConnectionEntity> = {
  type: 'nfs',
  title: 'NFS网络存储',
  name: 'NFS',
  shortName: 'Nfs',
  scanLog: scanLog('NFS', 'Nfs'),
  marksChosenEpisodes: false,
  missingFile: '文件未找到，请检查Nfs配置',
  find: (repository, id) => repository.getNfsConnection(id),
  list: ({ ip }, folder, overAnyNetwork) =>
    overAnyNetwork
      ? ZelDeviceUtils.getZelNfsFileListForEpisode(ip, folder)
      : ZelDeviceUtils.getZelNfsFileList(ip, folder),
  address: ({ ip }) => `nfs://${ip}`,
};

function placeOf({ ip, domain, username, password }: SmbConnectionEntity): SmbPlace {
  return { ip, domain: domain ?? '', username: username ?? '', password: password ?? '' };
}
