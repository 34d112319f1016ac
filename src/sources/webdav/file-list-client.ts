import { hurry, runGivingWay } from '../../base/give-way';
import type { Answer } from '../../base/http/operation';
import { sortInSteps } from '../../base/sort-in-steps';
import { SourceError } from '../source-driver';
import type { WebDavApiService } from './web-dav-api-service';
import { isWithoutAnswer, toWebDavFailure } from './web-dav-failure';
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

  async getFileInfo(file: string): Promise<WebDavFile | null> {
    const path = this.#listedPath(file);
    const { data } = await ask(
      () => this.service.getFileInfoWithBody({ path, password: '' }),
      () => this.service.getFileInfo({ path }),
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

/** Wrong name or password; a second factor is wanted; locked out after too many tries. */
const SIGNED_OUT = [401, 402, 429];

export function refusal({ code, message }: Envelope): SourceError {
  // Such a server says only in words that a file is missing.
  const isMissing = /object not found/i.test(message);
  const kind = SIGNED_OUT.includes(code) ? 'signedOut' : isMissing ? 'missing' : 'refused';
  return new SourceError(kind, message || `服务器返回 ${code}`);
}
