/*
 * Lists the kinds of source a user can add, in groups for local files, cloud drives and network
 * storage. Each call builds new groups, and its content type only decides whether media servers
 * are offered. The handlers learn the content type from whoever calls `open`.
 */
import type { ContentType } from '../../app/routes';
import * as source from '../../library/add-source/open-source';

export interface SourceKind {
  readonly label: string;
  readonly icon: string;
  readonly open: (contentType: ContentType) => void | Promise<void>;
}

/**
 * Takes the bare name of the image: 'icon_smb' becomes assets/images/icon_smb.png.
 */
const kind = (label: string, icon: string, open: SourceKind['open']): SourceKind => ({
  label,
  icon: `assets/images/${icon}.png`,
  open,
});

const mediaServers = [
  kind('Emby媒体服务器', 'icon_emby', source.handleEmbyClick),
  kind('Jellyfin媒体服务器', 'ic_jellyfin', source.handleJellyfinClick),
  kind('飞牛影视服务器', 'ic_feiniu', source.handleFlybullClick),
];

/** All kinds of source that can hold videos, or music. */
export function sourceGroups(contentType: ContentType): { title: string; kinds: SourceKind[] }[] {
  // Handlers whose first parameter is a flag are wrapped; passed directly, they would receive the
  // content type in its place.
  return [
    {
      title: '本地存储',
      kinds: [
        kind('本地文件', 'icon_folder', (content) => source.handleLocalFileClick(false, content)),
      ],
    },
    {
      title: '网盘存储',
      kinds: [
        kind('115网盘', 'icon_115', (content) => source.handle115Click(false, content)),
        kind('百度网盘', 'ic_baidu', source.handleBaiduClick),
        kind('阿里云盘', 'ic_ali', (content) => source.handleAliyunClick(false, content)),
        kind('123网盘', 'ic_123', (content) => source.handle123Click(false, content)),
        kind('光鸭网盘', 'ic_duck', (content) => source.handleGuangyaClick(false, content)),
      ],
    },
    {
      title: '网络存储',
      kinds: [
        kind('SMB网络存储', 'icon_smb', source.handleSmbClick),
        kind('NFS网络存储', 'icon_nfs', source.handleNfsClick),
        kind('WebDAV网络存储', 'icon_webdav', source.handleWebDavClick),
        ...(contentType === 'music' ? [] : mediaServers),
      ],
    },
  ];
}
