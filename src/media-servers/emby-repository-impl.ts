/*
 * Turns each question about a media library into one call on a shared `ServerCalls`, which adds
 * the user's id and headers and hands back just the data. Logging in has a client of its own and
 * yields the id and token that later questions need. The class also keeps where playing stopped,
 * and gives out addresses and headers for pictures and films that others fetch. `ServerCalls`
 * remembers from where a server last answered, so `placeOf` and `itemImage` depend on the calls
 * made before them.
 */
import { answerOf } from '../base/http/http-client';
import { inTime } from '../base/in-time';
import type { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import type { Device } from '../host/host';
import { EmbyAuthHelper } from './emby-auth-helper';
import type { EmbyItem, EmbyResponse, UserData } from './emby-item';
import { type ItemQuery, type ListedType, PAGE_SIZE } from './item-query';
import { createServerClient } from './media-server-client';
import { MediaServerCompat, type ServerAddress } from './media-server-compat';
import type { PlaybackInfo } from './playback-info';
import type { PlaybackReport, ProgressReport, StopReport } from './playback-reports';
import { ResumePositions } from './resume-positions';
import { type Headers, ServerCalls, type Servers } from './server-calls';
import { type EmbyConnectionInfo, logInToServer, type ServerLogin } from './server-login';

type Connection = EmbyConnectionEntity;

/**
 * In milliseconds, as `createServerClient` takes its timeout.
 */
const LOGIN_LIMIT = 10_000;
const PROBE_LIMIT = 3_000;
/** Servers that do not know a path say one or the other. */
const UNKNOWN_PATH = [404, 405];

/**
 * The one way to Emby, Jellyfin and Feiniu servers. Each question takes the connection as it is
 * stored; what a server refuses, or sends in a form that cannot be read, is the caller's to tell.
 */
export class EmbyRepositoryImpl {
  /**
   * Lives in memory, with this instance: a second repository would know nothing of the stops noted
   * here.
   */
  readonly positions = new ResumePositions();
  readonly #auth: EmbyAuthHelper;
  readonly #calls: ServerCalls;

  constructor(
    device: Pick<Device, 'info' | 'package'>,
    private readonly signal?: AbortSignal,
  ) {
    this.#auth = new EmbyAuthHelper(device);
    this.#calls = new ServerCalls(this.#auth, signal);
  }

  /**
   * For a 'flybull' server the login counts only once an ordinary question has got through as
   * well. If that fails, the whole login fails, although the server has already given out a token.
   */
  async logIn(server: ServerAddress, login: ServerLogin): Promise<EmbyConnectionInfo> {
    const mayLeaveHost = server.serviceType === 'flybull';
    const client = createServerClient({ signal: this.signal, timeout: LOGIN_LIMIT, mayLeaveHost });
    const info = await logInToServer(client, this.#auth, server, login);
    // Some relays pass on logins and nothing else.
    const { id: userId, accessToken } = info;
    // The list is dropped; what matters is whether the call throws. No connection is stored yet,
    // so one is put together from the address and the new id and token, without which `ask`
    // refuses. It runs on the client of `ServerCalls`, so `LOGIN_LIMIT` does not hold for it.
    if (mayLeaveHost) await this.getViews({ ...server, userId, accessToken });
    return info;
  }

  /** Whether a media server answers there in time. */
  testConnection(connection: ServerAddress): Promise<boolean> {
    // Both outcomes become a boolean, so a failure that arrives after the limit leaves no
    // unhandled rejection behind.
    const answers = this.#calls.greet(connection).then(
      () => true,
      () => false,
    );
    // The limit ends the waiting and not the request, since `inTime` is handed nothing but the
    // promise.
    return inTime(answers, PROBE_LIMIT, false);
  }

  /** Ends with the first server that answers. */
  anyReachable(connections: readonly ServerAddress[]): Promise<boolean> {
    // All probes start at once. A false has to become a rejection, because `Promise.any` takes the
    // first fulfilment: a quick false would otherwise beat a slower true.
    const probes = connections.map(async (connection) => {
      if (!(await this.testConnection(connection))) throw new Error('No answer');
      return true;
    });
    // `Promise.any` rejects when every probe has failed, and also for an empty list; both mean
    // false.
    return Promise.any(probes).catch(() => false);
  }

  /**
   * Asks for less than a stored connection, because `logIn` calls this before there is one.
   */
  getViews(connection: Parameters<ServerCalls['ask']>[0]): Promise<EmbyResponse> {
    return this.#calls.ask(connection, (service, userId, headers) =>
      service.getViews({ userId }, headers),
    );
  }

  /** What was begun and not finished, the last one first. */
  getResumeMedia(connection: Connection): Promise<EmbyResponse> {
    return this.#calls.ask(connection, (service, userId, headers) =>
      service.getResumeMedia({ userId }, headers),
    );
  }

  getLatestMedia(
    connection: Connection,
    IncludeItemTypes: ListedType,
    ParentId: string,
  ): Promise<EmbyItem[]> {
    return this.#calls.ask(connection, (service, userId, headers) =>
      service.getLatestMedia({ userId, IncludeItemTypes, ParentId }, headers),
    );
  }

  getItem(connection: Connection, query: ItemQuery): Promise<EmbyResponse> {
    // `StartIndex` counts the items to skip: page 0 gives 0, page 2 gives 2 * 100 = 200. Missing
    // and empty `years` both become null, while an empty `genreIds` or `parentId` is handed on as
    // it is.
    const asked = {
      IncludeItemTypes: query.includeItemTypes,
      StartIndex: query.page * PAGE_SIZE,
      ParentId: query.parentId,
      GenreIds: query.genreIds,
      SortBy: query.sortBy,
      SortOrder: query.sortOrder,
      Filters: query.filters,
      Years: query.years || null,
    };
    return this.#calls.ask(connection, (service, userId, headers) =>
      service.getItem({ userId, ...asked }, headers),
    );
  }

  searchMedia(
    connection: Connection,
    IncludeItemTypes: ListedType,
    { namePrefix, searchTerm }: { namePrefix?: string; searchTerm?: string },
  ): Promise<EmbyResponse> {
    // `||` and not `??`, so that an emptied search field counts as none. The two do not exclude
    // each other: when both are given, both are handed on.
    const asked = {
      IncludeItemTypes,
      SearchTerm: searchTerm || null,
      NameStartsWith: namePrefix || null,
    };
    return this.#calls.ask(connection, (service, userId, headers) =>
      service.searchMedia({ userId, ...asked }, headers),
    );
  }

  getMedia(connection: Connection, itemId: string): Promise<EmbyItem> {
    return this.#calls.ask(connection, (service, userId, headers) =>
      service.getMedia({ userId, itemId }, headers),
    );
  }

  getUserData(connection: Connection, itemId: string): Promise<UserData> {
    return this.#calls.ask(connection, (service, userId, headers) =>
      service.getUserData({ userId, itemId }, headers),
    );
  }

  async isFavorite(connection: Connection, itemId: string): Promise<boolean> {
    return (await this.getUserData(connection, itemId)).IsFavorite ?? false;
  }

  /**
   * `isFavorite` is the state that is wanted, not the present one: true adds the mark, false
   * removes it.
   */
  toggleFavorite(connection: Connection, itemId: string, isFavorite: boolean): Promise<UserData> {
    return this.#calls.ask(connection, async (service, userId, headers) => {
      const item = { userId, itemId };
      if (isFavorite) return service.addFavorite(item, headers);
      try {
        // The `await` matters: with a plain `return` the rejection would pass by this `catch`, and
        // the second way would never be tried.
        return await service.removeFavorite(item, headers);
      } catch (error) {
        // Only a 404 or 405 leads to the other path. A failure without any answer counts as 0,
        // which is not in the list, and is thrown on like the rest, so `ask` can still turn a 401
        // into "signed out".
        if (!UNKNOWN_PATH.includes(answerOf(error)?.status ?? 0)) throw error;
        return service.deleteFavorite(item, headers);
      }
    });
  }

  /** The item begins anew, here and at the server. */
  async clearPosition(connection: Connection, itemId: string): Promise<void> {
    // The server goes first: if it refuses, the error leaves here and the stop noted on the phone
    // stays.
    await this.#calls.ask(connection, (service, userId, headers) =>
      service.deletePlayed({ userId, itemId }, headers),
    );
    // Without this, `resume` could go on answering with the old stop, as long as the server has
    // not said what it kept and shows no later date.
    this.positions.forget(connection, itemId);
  }

  async getSeasons(connection: Connection, seriesId: string): Promise<EmbyItem[]> {
    // Spelled `UserId`, unlike above, because the shorthand makes it the key under which the
    // operation takes it.
    const { Items } = await this.#calls.ask(connection, (service, UserId, headers) =>
      service.getSeasons({ seriesId, UserId }, headers),
    );
    return Items;
  }

  /**
   * The season comes before the series. Both are strings, so the compiler does not notice when
   * they are swapped.
   */
  async getEpisodes(
    connection: Connection,
    SeasonId: string,
    seriesId: string,
  ): Promise<EmbyItem[]> {
    const { Items } = await this.#calls.ask(connection, (service, UserId, headers) =>
      service.getEpisodes({ seriesId, UserId, SeasonId }, headers),
    );
    return Items;
  }

  getSimilar(connection: Connection, itemId: string): Promise<EmbyResponse> {
    return this.#calls.ask(connection, (service, UserId, headers) =>
      service.getSimilar({ itemId, UserId }, headers),
    );
  }

  getGenres(connection: Connection, parentId: string): Promise<EmbyResponse> {
    return this.#calls.ask(connection, (service, UserId, headers) =>
      service.getGenres({ UserId, ParentId: parentId || null }, headers),
    );
  }

  /** Each answer begins a session at the server, which the reports must name. */
  getPlaybackInfo(connection: Connection, itemId: string): Promise<PlaybackInfo> {
    // Uses the client that may leave the host for every kind of server, where `ask` by itself
    // would do so only for 'flybull'. The place that answered is remembered, so take `placeOf`
    // after this call, not before.
    const ask = (service: Servers, UserId: string, headers: Headers) =>
      service.getPlaybackInfo({ itemId, UserId }, headers);
    return this.#calls.ask(connection, ask, { isRelayed: true });
  }

  reportPlaybackStart(
    connection: Connection,
    report: PlaybackReport,
    signal?: AbortSignal,
  ): Promise<null> {
    // The body names no user, so the id goes unused, yet `ask` still throws when the connection
    // has none. `signal` belongs to this one report.
    return this.#calls.ask(connection, (service, _, headers) =>
      service.reportPlaybackStart(report, headers, { signal }),
    );
  }

  reportPlaybackProgress(
    connection: Connection,
    report: ProgressReport,
    signal?: AbortSignal,
  ): Promise<null> {
    return this.#calls.ask(connection, (service, _, headers) =>
      service.reportPlaybackProgress(report, headers, { signal }),
    );
  }

  /**
   * Does not touch `positions`; the stop is noted there separately, with `positions.stop`.
   */
  reportPlaybackStopped(
    connection: Connection,
    report: StopReport,
    signal?: AbortSignal,
  ): Promise<null> {
    return this.#calls.ask(connection, (service, _, headers) =>
      service.reportPlaybackStopped(report, headers, { signal }),
    );
  }

  /** The connection as others must use it who fetch something from the server: pictures and films. */
  placeOf(connection: Connection): Connection {
    // Always a copy. Scheme, host and port are replaced if the last answer came from elsewhere;
    // user and token stay as stored.
    return this.#calls.placeOf(connection);
  }

  /** The header for what others fetch from the server: pictures and films. */
  authHeader(connection: Connection): Promise<string> {
    return this.#auth.generateAuthHeader(connection);
  }

  /** An item's picture with what its server wants to see, once something was asked there. */
  itemImage(connection: Connection, itemId: string | null, tag?: string | null) {
    // Nothing is awaited here, so only a header made earlier can be used. Without one, `headers`
    // is empty and the picture is requested without a login.
    const header = this.#auth.getCachedAuthHeader(connection);
    return {
      url: MediaServerCompat.itemImageUrl(this.placeOf(connection), itemId ?? '', tag),
      headers: MediaServerCompat.fromConnection(connection).authHeaders(header),
    };
  }
}
