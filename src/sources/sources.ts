import type { Host } from '../host/host';
import { AliyunSource } from './aliyun/aliyun-source';
import { BaiduSource } from './baidu/baidu-source';
import type { DriveServices } from './drives/drive-services';
import { GuangyaSource } from './guangya/guangya-source';
import { LocalSource } from './local/local-source';
import { Pan115Source } from './pan115/pan115-source';
import { Pan123Source } from './pan123/pan123-source';
import { nfsShares, smbShares } from './shares/share-protocols';
import { ShareSource } from './shares/share-source';
import type { SourceDriver } from './source-driver';
import type { WebDavManager } from './webdav/web-dav-manager';
import { WebDavSource } from './webdav/web-dav-source';

/** What drivers are made of. They last as long as the user's session. */
interface SourceServices extends DriveServices {
  readonly host: Pick<Host, 'files'>;
  readonly webDav: WebDavManager;
}

/**
 * Every kind of source, by the type that library rows carry. A new one is a folder and a line here;
 * a drive also needs its name in `app-user-id-manager.ts`, the table of its login in
 * `database/logins/`, its line in `accounts/source-kinds.ts`, and its pages in `routes/`,
 * `start/route-pages.ts`, `explorer/browse-pages.ts` and `my-sources/drive-login-pages.tsx`.
 */
const create: Record<string, (services: SourceServices) => SourceDriver> = {
  local: ({ host }) => new LocalSource(host.files),
  samba: ({ repository }) => new ShareSource(smbShares, repository),
  nfs: ({ repository }) => new ShareSource(nfsShares, repository),
  '115': (services) => new Pan115Source(services),
  '123': (services) => new Pan123Source(services),
  guangya: (services) => new GuangyaSource(services),
  webdav: ({ webDav, repository }) => new WebDavSource(webDav, repository),
  aliyun: (services) => new AliyunSource(services),
  baidu: (services) => new BaiduSource(services),
};

export class Sources {
  readonly #created = new Map<string, SourceDriver>();

  constructor(private readonly services: SourceServices) {}

  /** The driver of a source; null for a type that is none. */
  readonly find = (type: string | null | undefined): SourceDriver | null => {
    if (!type || !Object.hasOwn(create, type)) return null;
    const source = this.#created.get(type) ?? create[type]!(this.services);
    this.#created.set(type, source);
    return source;
  };

  /** The same where the type is known to be one. */
  of(type: string): SourceDriver {
    const source = this.find(type);
    if (!source) throw new Error(`No such source: ${type}`);
    return source;
  }
}
