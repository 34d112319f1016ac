import { CurlLoggerDioInterceptor } from '../../base/http/curl-logger';
import { createHttpClient, type HttpClient } from '../../base/http/http-client';
import { createService } from '../../base/http/operation';
import { TokenRenewal, type TokenRules } from '../../base/http/token-renewal';
import { isJsonObject } from '../../base/json';
import type { WebDavConnectionDao } from '../../database/connections/connection-daos';
import type { WebDavConnection } from '../../database/connections/web-dav-connection';
import { logcate } from '../../host/log';
import { SourceError } from '../source-driver';
import { FileListClient } from './file-list-client';
import { isSameLogin, PatientLogins } from './patient-logins';
import { isStandardToken, rootOfToken } from './standard-token';
import { StandardWebDavClient } from './standard-web-dav-client';
import { webDavApiOperations } from './web-dav-api-service';
import type { WebDavDialect, WebDavFile, WebDavFolder } from './web-dav-file';
import { logInToWebDav } from './web-dav-login';
import { getWebDavPath, plainPath, rootPath } from './web-dav-paths';

/** Where connections and their tokens are kept. */
type Rows = Pick<
  WebDavConnectionDao,
  'getWebDavConnection' | 'insertWebDavConnection' | 'updateWebDavConnection'
>;

interface StoredToken {
  readonly accessToken: string;
  readonly connection: WebDavConnection;
}

/**
 * The one way to WebDAV servers. It speaks to each in the way that its login has found out, and
 * keeps the login's token in the connection's row.
 */
export class WebDavManager {
  readonly #client: HttpClient;
  /** One for each connection: a renewed token must not reach another account of the same server. */
  readonly #fileListClients = new Map<string, HttpClient>();
  readonly #logins = new PatientLogins();

  constructor(
    private readonly rows: Rows,
    private readonly signal?: AbortSignal,
  ) {
    this.#client = createHttpClient([], { signal });
  }

  /** Tries what the user has entered, and answers the token. Nothing is kept. */
  tryLogin(connection: WebDavConnection): Promise<string> {
    return this.#logins.tryNow(connection, () => logInToWebDav(this.#client, connection));
  }

  /** Logs in to a connection that is there, and keeps the token. */
  async login(connection: WebDavConnection): Promise<string> {
    const logIn = () => logInToWebDav(this.#client, connection);
    const token = await this.#logins.run(connection, logIn);
    const stored = await this.rows.getWebDavConnection(connection.id ?? '');
    // The user may have changed or removed it meanwhile.
    if (stored && isSameLogin(stored, connection) && stored.token !== token) {
      await this.rows.updateWebDavConnection({ ...stored, token });
    }
    return token;
  }

  /** Keeps a new connection, or a changed one in the place of its old row. */
  async saveConnection(connection: WebDavConnection): Promise<void> {
    const isKnown = (await this.rows.getWebDavConnection(connection.id ?? '')) !== null;
    if (isKnown) await this.rows.updateWebDavConnection(connection);
    else await this.rows.insertWebDavConnection(connection);
  }

  /** "/" is the folder in which browsing begins. */
  getDirList(
    connection: WebDavConnection,
    path: string,
    signal?: AbortSignal,
  ): Promise<WebDavFolder> {
    return this.#ask(connection, path, (dialect, folder) => dialect.getDirList(folder, signal));
  }

  /** Null when the server tells nothing about the file. */
  async getFileInfo(
    connection: WebDavConnection,
    path: string,
    signal?: AbortSignal,
  ): Promise<WebDavFile | null> {
    try {
      return await this.#ask(connection, path, (dialect, file) =>
        dialect.getFileInfo(file, signal),
      );
    } catch (error) {
      const isMissing = error instanceof SourceError && error.kind === 'missing';
      throw isMissing ? new SourceError('missing', '文件不存在') : error;
    }
  }

  /** Whether the server lets us in and shows its files. Never fails. */
  async testConnection(connection: WebDavConnection): Promise<boolean> {
    try {
      const token = await this.login(connection);
      await this.getDirList({ ...connection, token }, '/');
      return true;
    } catch {
      return false;
    }
  }

  async #ask<T>(
    connection: WebDavConnection,
    path: string,
    question: (dialect: WebDavDialect, path: string) => Promise<T>,
  ): Promise<T> {
    const token = connection.token || (await this.login(connection));
    const known = { ...connection, token };
    return question(this.#dialectOf(known, token), getWebDavPath(known, path));
  }

  #dialectOf(connection: WebDavConnection, token: string): WebDavDialect {
    if (isStandardToken(token)) {
      return new StandardWebDavClient(this.#client, connection, plainPath(rootOfToken(token)));
    }
    const client = this.#fileListClient(connection.id ?? '');
    const service = createService(webDavApiOperations, client, connection.url);
    return new FileListClient(service, rootPath(connection));
  }

  #fileListClient(connectionId: string): HttpClient {
    const known = this.#fileListClients.get(connectionId);
    if (known) return known;
    const renewal = new TokenRenewal(this.#tokenRules(connectionId), () => client);
    const client = createHttpClient([new CurlLoggerDioInterceptor(), renewal], {
      signal: this.signal,
    });
    this.#fileListClients.set(connectionId, client);
    return client;
  }

  /** Tokens of a file list end after some days, and with each restart of the server. */
  #tokenRules(connectionId: string): TokenRules<StoredToken> {
    return {
      name: `webdav_token_${connectionId}`,
      read: async () => {
        const connection = await this.rows.getWebDavConnection(connectionId);
        const accessToken = connection?.token;
        return accessToken && !isStandardToken(accessToken) ? { accessToken, connection } : null;
      },
      sign: ({ headers }, token) => {
        if (token) headers.set('Authorization', token.accessToken);
      },
      isExpired: ({ status, data }) => status < 300 && isJsonObject(data) && data.code === 401,
      renew: async ({ connection }) => !isStandardToken(await this.login(connection)),
      log: logcate,
    };
  }
}
