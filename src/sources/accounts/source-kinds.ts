/*
 * Lists everything that can be connected: the phone's own files, cloud drives, network shares and
 * media servers. Each entry only describes its differences, such as routes, table methods, ports
 * and the fields worth backing up, while drive(), share() and server() supply the behaviour. The
 * groups are joined into one ordered list, which other code loops over or searches by type. The
 * type also marks library rows and backend copies, so changing one would cut the link to what is
 * already stored.
 */
import {
  EmbyConnectionUpdatedEvent,
  FlybullConnectionUpdatedEvent,
  JellyfinConnectionUpdatedEvent,
} from '../../app/events';
import { record, text } from '../../base/json-readers';
import { NfsConnectionEntity } from '../../database/connections/nfs-connection-entity';
import { SmbConnectionEntity } from '../../database/connections/smb-connection-entity';
import { WebDavConnection } from '../../database/connections/web-dav-connection';
import type { DatabaseRepository } from '../../database/database-repository';
import * as routes from '../../routes/routes';
import { server, share } from './connection-kinds';
import { drive } from './drive-kind';
import { NO_DOWNLOADS, type SourceKind } from './source-kind';

/**
 * Has neither `add` nor `remove`, `restore` or a check: the phone is permanently connected and has
 * nothing to back up.
 */
const local: SourceKind = {
  type: 'local',
  family: 'phone',
  label: '本地文件',
  icon: 'assets/images/icon_folder.png',
  noDownloads: '本地视频无需下载',
  // May refer to `local` within its own definition because the function runs only after the
  // constant is set.
  connected: async () => [{ kind: local, id: '', name: local.label, detail: '' }],
  browse: (_, how) => routes.LocalFileShowRoute({ isScraper: true, ...how }),
};

/**
 * The texts in `removedAlone` do more than label a log line: a drive that has one can be removed
 * while the backend is out of reach, and one without it cannot.
 */
const netdisks = [
  drive({
    type: '115',
    label: '115网盘',
    icon: 'assets/images/icon_115.png',
    login: routes.Pan115LoginRoute,
    show: routes.Pan115ShowRoute,
    // 115, 123 and guangya are checked by having the backend renew the login, so a successful
    // check also replaces the stored token.
    check: (availability) => availability.check115(),
    removalQuestion: '确定要删除115账号吗？',
    removedAlone: '删除115连接失败: ',
  }),
  drive({
    type: 'baidu',
    label: '百度网盘',
    icon: 'assets/images/ic_baidu.png',
    login: routes.BaiduLoginRoute,
    show: routes.BaiduShowRoute,
    // Asks the drive itself for its account, as aliyun does, and does not store a new login.
    check: (availability) => availability.checkBaidu(),
    removalQuestion: '确定要删除百度网盘账号吗？',
  }),
  drive({
    type: 'aliyun',
    label: '阿里云盘',
    icon: 'assets/images/ic_ali.png',
    login: routes.AliyunLoginRoute,
    show: routes.AliyunShowRoute,
    check: (availability) => availability.checkAliyun(),
    removalQuestion: '确定要删除阿里云盘账号吗？',
  }),
  drive({
    type: '123',
    label: '123网盘',
    icon: 'assets/images/ic_123.png',
    login: routes.Pan123LoginRoute,
    show: routes.Pan123ShowRoute,
    check: (availability) => availability.check123(),
    removalQuestion: '确定要删除123网盘账号吗？',
    removedAlone: '删除123连接失败: ',
  }),
  drive({
    type: 'guangya',
    label: '光鸭网盘',
    icon: 'assets/images/ic_duck.png',
    login: routes.PanGuangyaLoginRoute,
    show: routes.PanGuangyaShowRoute,
    check: (availability) => availability.checkGuangya(),
    removalQuestion: '确定要删除光鸭网盘账号吗？',
    removedAlone: '删除光鸭连接失败: ',
    logsInByWebView: true,
  }),
];

const shares = [
  share({
    type: 'samba',
    label: 'SMB网络存储',
    icon: 'assets/images/icon_smb.png',
    noDownloads: NO_DOWNLOADS,
    form: routes.AddSmbRoute,
    show: routes.SambaShowRoute,
    // Becomes an empty text in the list when the address is null.
    detail: ({ ip }) => ip,
    // 445 is the standard port of SMB; an address that names a port of its own is tried at that
    // one instead.
    check: (availability, { ip }) => availability.checkTcpHost(ip, [445]),
    // The written-out parameter type lets TypeScript infer the row type from this method's result,
    // which then types `row` in the callbacks beside it. The servers need none, since their row
    // type is fixed.
    all: (repository: DatabaseRepository) => repository.getAllSmbConnections(),
    save: (repository, row) => repository.saveSmbConnection(row),
    // `which` carries the id and whether the backend is to delete its copy as well.
    delete: (repository, ...which) => repository.deleteSmbConnection(...which),
    config: record({
      id: text,
      name: text,
      ip: text,
      domain: text,
      username: text,
      password: text,
      sharePath: text,
    }),
    // An empty sharePath is accepted and only null refused, whereas id, name and ip must not be
    // empty. Domain, username and password pass through in `login` and may be null.
    restored: ({ id, name, ip, sharePath, ...login }) =>
      id && name && ip && sharePath !== null
        ? SmbConnectionEntity.create({ ...login, id, name, ip, sharePath, createdAt: Date.now() })
        : null,
  }),
  share({
    type: 'nfs',
    label: 'NFS网络存储',
    icon: 'assets/images/icon_nfs.png',
    noDownloads: NO_DOWNLOADS,
    form: routes.AddNfsRoute,
    show: routes.NfsShowRoute,
    detail: ({ ip }) => ip,
    // The server itself, else the service that knows its port.
    check: (availability, { ip }) => availability.checkTcpHost(ip, [2049, 111]),
    all: (repository: DatabaseRepository) => repository.getAllNfsConnections(),
    save: (repository, row) => repository.saveNfsConnection(row),
    delete: (repository, ...which) => repository.deleteNfsConnection(...which),
    config: record({ id: text, name: text, ip: text, sharePath: text }),
    // The same demands as for SMB, but there is no login to carry over.
    restored: ({ id, name, ip, sharePath }) =>
      id && name && ip && sharePath !== null
        ? NfsConnectionEntity.create({ id, name, ip, sharePath, createdAt: Date.now() })
        : null,
  }),
  share({
    type: 'webdav',
    label: 'WebDAV网络存储',
    icon: 'assets/images/icon_webdav.png',
    form: routes.AddWebDavRoute,
    show: routes.WebDavShowRoute,
    detail: ({ username }) => username,
    // Takes the whole row, because this check signs in and lists files instead of only trying a
    // port.
    check: (availability, connection) => availability.checkWebDav(connection),
    all: (repository: DatabaseRepository) => repository.getAllWebDavConnections(),
    async save(repository, row) {
      // Saving has to work over a row with the same id, so the old one is deleted first. The false
      // keeps this from deleting the backend's copy, from which the row may just have been
      // restored.
      if (row.id !== null) await repository.deleteWebDavConnection(row.id, false);
      await repository.saveWebDavConnection(row);
    },
    delete: (repository, ...which) => repository.deleteWebDavConnection(...which),
    config: record({
      id: text,
      name: text,
      url: text,
      username: text,
      password: text,
      path: text,
    }),
    // The name is not essential here: a copy with name null and accountName 'Anna' is called
    // 'Anna', and with both null 'WebDAV'. Without an id or url there is nothing to connect to.
    restored: ({ id, name, url, ...login }, { accountName }) =>
      id && url
        ? WebDavConnection.create({
            ...login,
            id,
            name: name ?? accountName ?? 'WebDAV',
            url,
            createdAt: Date.now(),
          })
        : null,
  }),
];

/**
 * These have no `noDownloads`, so their films can be downloaded. The event differs per kind, so
 * that a change in one table concerns only the pages showing that kind.
 */
const servers = [
  server({
    type: 'emby',
    label: 'Emby媒体服务器',
    icon: 'assets/images/icon_emby.png',
    form: routes.AddEmbyRoute,
    all: (repository) => repository.getAllEmbyConnections(),
    save: (repository, row) => repository.saveEmbyConnection(row),
    delete: (repository, ...which) => repository.deleteEmbyConnection(...which),
    event: EmbyConnectionUpdatedEvent,
  }),
  server({
    type: 'jellyfin',
    label: 'Jellyfin媒体服务器',
    icon: 'assets/images/ic_jellyfin.png',
    form: routes.AddJellyfinRoute,
    all: (repository) => repository.getAllJellyfinConnections(),
    save: (repository, row) => repository.saveJellyfinConnection(row),
    delete: (repository, ...which) => repository.deleteJellyfinConnection(...which),
    event: JellyfinConnectionUpdatedEvent,
  }),
  server({
    type: 'flybull',
    label: '飞牛影视服务器',
    heading: 'Flybull媒体服务器',
    icon: 'assets/images/ic_feiniu.png',
    form: routes.AddFlybullRoute,
    all: (repository) => repository.getAllFlybullConnections(),
    save: (repository, row) => repository.saveFlybullConnection(row),
    delete: (repository, ...which) => repository.deleteFlybullConnection(...which),
    event: FlybullConnectionUpdatedEvent,
  }),
];

/** Everything that can be connected, in the order in which it is shown. A new kind is a line here. */
export const sourceKinds: readonly SourceKind[] = [local, ...netdisks, ...shares, ...servers];

/**
 * Null for a null or unknown type, such as one in a row that names no kind listed here. Types are
 * unique in the list, so the first match is the only one.
 */
export function sourceKind(type: string | null): SourceKind | null {
  return sourceKinds.find((kind) => kind.type === type) ?? null;
}
