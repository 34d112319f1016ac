import { hurry, runGivingWay } from '../../base/give-way';
import { combineBaseUrls } from '../../base/http/addresses';
import type { HttpClient } from '../../base/http/http-client';
import { errorText } from '../../base/mask-secrets';
import { lastSegment } from '../../base/paths';
import { mapInSteps } from '../../base/steps';
import type { WebDavConnection } from '../../database/connections/web-dav-connection';
import { logcatd } from '../../host/log';
import { SourceError } from '../source-driver';
import type { DavResource } from './multistatus';
import { readAnswer } from './read-answer';
import { basicAuthorization } from './standard-token';
import { toWebDavFailure } from './web-dav-failure';
import type { WebDavDialect, WebDavFile, WebDavFolder } from './web-dav-file';
import { encodePath, plainPath } from './web-dav-paths';

const PROPERTIES = ['displayname', 'getlastmodified', 'getcontentlength', 'resourcetype'];
const PROPFIND =
  '<?xml version="1.0" encoding="utf-8"?>\n<D:propfind xmlns:D="DAV:"><D:prop>' +
  `${PROPERTIES.map((name) => `<D:${name}/>`).join('')}</D:prop></D:propfind>`;

/** Asks a server in the way that all WebDAV servers understand. */
export class StandardWebDavClient implements WebDavDialect {
  readonly #origin: string;

  constructor(
    private readonly client: HttpClient,
    private readonly connection: Pick<WebDavConnection, 'url' | 'username' | 'password'>,
    /** Where the server's files begin; elsewhere it answers nothing. */
    private readonly root = '',
  ) {
    this.#origin = new URL(connection.url).origin;
  }

  async getDirList(folder: string, signal?: AbortSignal): Promise<WebDavFolder> {
    const path = this.#serverPath(folder);
    const resources = await this.#propfind(`${encodePath(path)}/`, signal);
    // The folder itself is among them, as a rule at the beginning.
    const own = resources.findIndex(({ href }) => plainPath(decoded(pathOf(href, path))) === path);
    resources.splice(Math.max(own, 0), 1);
    const read = (resource: DavResource) => this.#read(resource, path);
    const files = await runGivingWay(mapInSteps(resources, read), hurry);
    return { files: files.filter((file) => file !== null), isCutShort: false };
  }

  async getFileInfo(file: string, signal?: AbortSignal): Promise<WebDavFile | null> {
    const path = this.#serverPath(file);
    const [resource] = await this.#propfind(encodePath(path), signal);
    return resource ? this.#read(resource, path.slice(0, path.lastIndexOf('/'))) : null;
  }

  /** Finds out where the server's files begin: "" for right at its address. */
  async testConnection(rootPath: string): Promise<string> {
    let failure = new SourceError('refused', '没有找到WebDAV服务');
    for (const path of this.#possibleRoots(rootPath)) {
      try {
        await this.#propfind(`${encodePath(path)}/`);
        return path;
      } catch (error) {
        logcatd(`No WebDAV at ${path || '/'}: ${errorText(error)}`);
        if (!(error instanceof SourceError) || error.kind === 'unreachable') throw error;
        // A wrong password tells the user more than places where there is nothing.
        if (error.kind === 'signedOut' || rootPath) failure = error;
      }
    }
    throw failure;
  }

  #possibleRoots(rootPath: string): string[] {
    if (rootPath) return [rootPath];
    return ['', '/dav', '/webdav', `/remote.php/dav/files/${this.connection.username ?? ''}`];
  }

  /** Rows from before the root was known, or from the server's file list, begin below it. */
  #serverPath(path: string): string {
    return `${path}/`.startsWith(`${this.root}/`) ? path : this.root + path;
  }

  async #propfind(encodedPath: string, signal?: AbortSignal): Promise<DavResource[]> {
    const { data } = await this.client
      .request<Uint8Array>({
        method: 'PROPFIND',
        url: combineBaseUrls('', this.connection.url) + encodedPath,
        headers: {
          Authorization: basicAuthorization(this.connection),
          Depth: '1',
          'Content-Type': 'application/xml',
        },
        data: PROPFIND,
        responseType: 'arraybuffer',
        signal,
      })
      .catch((error) => {
        throw toWebDavFailure(error);
      });
    try {
      return await readAnswer(data);
    } catch (error) {
      logcatd(`Failed to parse WebDAV response: ${errorText(error)}`);
      throw new SourceError('refused', '服务器的回答不是WebDAV');
    }
  }

  /** Null for what has no name: the server's own top. */
  #read(resource: DavResource, folder: string): WebDavFile | null {
    const { displayname, getcontentlength, getlastmodified, isCollection } = resource;
    const path = pathOf(resource.href, folder);
    const lastPiece = decoded(lastSegment(path.replace(/\/$/, '')));
    if (!lastPiece) return null;
    return {
      name: displayname || lastPiece,
      path: `${folder}/${lastPiece}`,
      isDirectory: isCollection || resource.href.endsWith('/'),
      size: /^\d+$/.test(getcontentlength) ? Number(getcontentlength) : 0,
      modified: getlastmodified,
      rawUrl: this.#origin + path,
    };
  }
}

/**
 * The path in an address as the server wrote it. Behind a proxy a server may not know its own name,
 * so the rest of a whole address does not count.
 */
function pathOf(href: string, folder: string): string {
  const path = href.replace(/^[a-z][a-z\d+.-]*:\/\/[^/]*/i, '');
  return path.startsWith('/') ? path : `${encodePath(folder)}/${path}`;
}

/** Some servers leave a "%" of a name as it is. */
function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
