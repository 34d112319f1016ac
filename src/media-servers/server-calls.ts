import { answerOf, type HttpAnswer, type HttpClient } from '../base/http/http-client';
import { type Answer, createService, type Service } from '../base/http/operation';
import type { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import { SourceError } from '../sources/source-driver';
import type { EmbyAuthHelper } from './emby-auth-helper';
import { createServerClient } from './media-server-client';
import { baseAddress, MediaServerCompat, type ServerAddress } from './media-server-compat';
import { serverOperations } from './server-operations';

export type Servers = Service<typeof serverOperations>;
export type Headers = Record<string, string>;
type SignedIn = ServerAddress & Pick<EmbyConnectionEntity, 'userId' | 'accessToken'>;
type Question<T> = (service: Servers, userId: string, headers: Headers) => Promise<Answer<T>>;

/** Puts questions to servers, each in its own dialect and in the name of its user. */
export class ServerCalls {
  readonly #client: HttpClient;
  /** For questions that a relay may answer from another host. */
  readonly #relayed: HttpClient;
  /** Where servers have answered last that are not found at their own address. */
  readonly #elsewhere = new Map<string, ServerAddress>();

  constructor(
    private readonly auth: EmbyAuthHelper,
    signal?: AbortSignal,
  ) {
    this.#client = createServerClient({ signal });
    this.#relayed = createServerClient({ signal, mayLeaveHost: true });
  }

  async ask<T>(
    connection: SignedIn,
    question: Question<T>,
    { isRelayed = behindRelays(connection) } = {},
  ): Promise<T> {
    const { userId, accessToken } = connection;
    if (!userId || !accessToken) throw signedOut();
    const header = await this.auth.generateAuthHeader(connection);
    const compat = MediaServerCompat.fromConnection(connection);
    const headers = compat.authHeadersWithToken(header, accessToken);
    const service = serviceOf(connection, isRelayed ? this.#relayed : this.#client);
    try {
      const { data, response } = await question(service, userId, headers);
      this.#follow(connection, response);
      return data;
    } catch (error) {
      throw answerOf(error)?.status === 401 ? signedOut() : error;
    }
  }

  /** Asks for nothing but an answer, as somebody whom the server does not know. */
  async greet({ scheme, host, port, serviceType }: ServerAddress): Promise<void> {
    const server = { scheme, host, port, serviceType };
    const header = await this.auth.generateAuthHeader(server);
    const headers = MediaServerCompat.fromConnection(server).authHeaders(header);
    const client = behindRelays(server) ? this.#relayed : this.#client;
    await serviceOf(server, client).getSystemInfo(headers);
  }

  /** The same with the address at which the server's pictures and films are found. */
  placeOf<Place extends ServerAddress>(connection: Place): Place {
    return { ...connection, ...this.#elsewhere.get(baseAddress(connection)) };
  }

  #follow(connection: ServerAddress, { config }: HttpAnswer): void {
    const { protocol, hostname: host, port } = new URL(config.url!);
    const scheme = protocol.slice(0, -1);
    const place = { scheme, host, port: Number(port) || (scheme === 'https' ? 443 : 80) };
    const asked = baseAddress(connection);
    if (baseAddress(place) === asked) this.#elsewhere.delete(asked);
    else this.#elsewhere.set(asked, place);
  }
}

/** Feiniu servers are often reached from outside, by way of a relay that passes on every request. */
function behindRelays({ serviceType }: ServerAddress): boolean {
  return serviceType === 'flybull';
}

export function serviceOf(server: ServerAddress, client: HttpClient): Servers {
  const { rootPath } = MediaServerCompat.fromConnection(server);
  return createService(serverOperations, client, baseAddress(server) + rootPath);
}

function signedOut(): SourceError {
  return new SourceError('signedOut', '登录已失效，请重新登录该服务器');
}
