import { hurry, runGivingWay } from '../../base/give-way';
import type { Answer } from '../../base/http/operation';
import { sortInSteps } from '../../base/sort-in-steps';
import { SourceError } from '../source-driver';
import type { WebDavApiService } from './web-dav-api-service';
import { isWithoutAnswer, TEXTS, toWebDavFailure } from './web-dav-failure';
import type { WebDavDialect, WebDavFile, WebDavFolder } from './web-dav-file';

const PAGE_SIZE = 500;
/** A folder that goes on after so many files has no end. */
const LARGEST_FOLDER = 200_000;

/** Where such servers offer standard WebDAV. Their file list does not know this folder. */
const WEB_DAV_FOLDER = '/dav';

/** Asks a server through its JSON file list. */
export class FileListClient implements WebDavDialect {
  constructor(
    private readonly service: WebDavApiService,
    /** Where the connection's files begin. */
    private readonly root: string,
  ) {}

  /** Servers can tell a number of files that they never reach. */
  async getDirList(folder: string, signal?: AbortSignal): Promise<WebDavFolder> {
    const path = this.#listedPath(folder);
    const byName = new Map<string, WebDavFile>();
    let isCutShort = true;
    let hasMore = true;
    for (let page = 1; hasMore; page++) {
      const before = byName.size;
      const request = { password: '', path, page, per_page: PAGE_SIZE, refresh: false };
      const { data } = await ask(
        () => this.service.getDirListWithBody(request, { signal }),
        () => this.service.getDirList(request, { signal }),
      );
      const { content, total } = data ?? { content: [], total: 0 };
      for (const file of content) {
        byName.set(file.name, { ...file, path: `${folder}/${file.name}` });
      }
      isCutShort = byName.size < total;
      hasMore = isCutShort && byName.size > before && byName.size < LARGEST_FOLDER;
    }
    const files = await runGivingWay(
      sortInSteps([...byName.values()], ({ name }) => name),
      hurry,
    );
    return { files, isCutShort };
  }

  async getFileInfo(file: string, signal?: AbortSignal): Promise<WebDavFile | null> {
    const path = this.#listedPath(file);
    const { data } = await ask(
      () => this.service.getFileInfoWithBody({ path, password: '' }, { signal }),
      () => this.service.getFileInfo({ path }, { signal }),
    );
    return data && { ...data, path: file };
  }

  /** A user's own folder may be called "dav", too: it counts only where the connection begins there. */
  #listedPath(path: string): string {
    const isMounted = `${this.root}/`.startsWith(`${WEB_DAV_FOLDER}/`);
    return isMounted && `${path}/`.startsWith(`${WEB_DAV_FOLDER}/`)
      ? path.slice(WEB_DAV_FOLDER.length)
      : path || '/';
  }
}

type Envelope = { code: number; message: string };

/** Asks once more in the other form when the first one brings nothing that can be read. */
async function ask<T extends Envelope>(
  withBody: () => Promise<Answer<T>>,
  withForm: () => Promise<Answer<T>>,
): Promise<T> {
  const inOtherForm = (error: unknown) => {
    if (isWithoutAnswer(error)) throw error;
    return withForm();
  };
  const { data } = await withBody()
    .catch(inOtherForm)
    .catch((error) => {
      throw toWebDavFailure(error);
    });
  if (data.code !== 200) throw refusal(data);
  return data;
}

const SIGNED_OUT: Readonly<Record<number, string>> = {
  401: TEXTS.signedOut,
  402: '该账号需要两步验证，暂不支持',
  429: '登录失败次数过多，请几分钟后再试',
};

export function refusal({ code, message }: Envelope): SourceError {
  const reason = SIGNED_OUT[code];
  if (reason) return new SourceError('signedOut', reason);
  // Such a server says only in words that a file is missing.
  if (/object not found/i.test(message)) return new SourceError('missing', TEXTS.missing);
  return new SourceError('refused', message || `服务器返回 ${code}`);
}
