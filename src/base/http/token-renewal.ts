import { HostError } from '../../host/host';
import { inTurn } from '../in-turn';
import { errorText } from '../mask-secrets';
import { oneAtATime } from '../one-at-a-time';
import {
  answerOf,
  type HttpAnswer,
  type HttpClient,
  type HttpInterceptor,
  type HttpRequestConfig,
} from './http-client';

declare module 'axios' {
  interface AxiosRequestConfig {
    /** The access token that the request was sent with; null: there was none. */
    sentToken?: string | null;
    /** Of `performance.now()`. */
    sentAt?: number;
    /** A request that is sent a second time, with a new token: as a rule, what it brings is the answer. */
    isReplay?: boolean;
    isBackground?: boolean;
  }
}

interface AccessToken {
  readonly accessToken: string;
}

/** How one server's access token is sent and renewed. All else is the same for every server. */
export interface TokenRules<Token extends AccessToken> {
  /** Renewals of one name wait for each other, in all tabs. */
  readonly name: string;
  /** The stored token that this request needs; null when nobody is logged in. */
  read(request: HttpRequestConfig): Promise<Token | null>;
  /** Puts it into the request. */
  sign(request: HttpRequestConfig, token: Token | null): void;
  /** The answer, perhaps one with an error status, says that the token no longer holds. */
  isExpired(answer: HttpAnswer): boolean;
  /**
   * Fetches and stores a new token. False, or a failure, which goes to the log: there is none to be
   * had, and the caller gets the answer that he has.
   */
  renew(token: Token, answer: HttpAnswer): Promise<boolean>;
  /** It was taken over from elsewhere and may be old itself: a replay that meets its end renews it. */
  isBorrowed?(accessToken: string): boolean;
  /** Requests for which nothing is renewed, such as the renewal itself. */
  passes?(request: HttpRequestConfig): boolean;
  log(line: string): void;
  /** For servers that are asked about thousands of files, and mind how often. */
  readonly gentle?: {
    /**
     * Who waited for a renewal is served one at a time, in the order of arrival. When one fails, that
     * is the failure of the request: the login may still be good. For so many milliseconds work in the
     * background then hears the same without a new try.
     */
    readonly rest: number;
  };
}

/** A renewal that is under way. */
interface Renewal {
  /** True when there is a new token. */
  readonly isDone: Promise<boolean>;
  /** Sends the requests again that have met the old one. */
  readonly sendAgain: (request: () => Promise<HttpAnswer>) => Promise<HttpAnswer>;
}

/**
 * An expired token is never seen by callers: it is renewed once for all requests that met it, and
 * each of them is sent again.
 */
export class TokenRenewal<Token extends AccessToken> implements HttpInterceptor {
  readonly #renewals = new Map<string, Renewal>();
  #failure: { readonly error: unknown; readonly at: number } | null = null;

  constructor(
    private readonly rules: TokenRules<Token>,
    private readonly client: () => HttpClient,
  ) {}

  async onRequest(request: HttpRequestConfig): Promise<HttpRequestConfig> {
    const token = await this.rules.read(request);
    request.sentToken = token?.accessToken ?? null;
    request.sentAt = performance.now();
    this.rules.sign(request, token);
    return request;
  }

  async onResponse(answer: HttpAnswer): Promise<HttpAnswer> {
    const request = answer.config;
    const isLastTry = request.isReplay && !this.rules.isBorrowed?.(request.sentToken ?? '');
    if (isLastTry || this.rules.passes?.(request) || !this.rules.isExpired(answer)) {
      return answer;
    }
    const signal = request.signal as AbortSignal | undefined;
    return unlessAborted(this.#answerAgain(answer), signal);
  }

  /** Some servers say it with an error status. */
  async onError(error: unknown): Promise<HttpAnswer> {
    const answer = answerOf(error);
    if (!answer) throw error;
    const next = await this.onResponse(answer);
    if (next === answer) throw error;
    return next;
  }

  async #answerAgain(answer: HttpAnswer): Promise<HttpAnswer> {
    const request = answer.config;
    const replay = () => this.client().request({ ...request, isReplay: true });
    const token = await this.rules.read(request);
    if (!token) return answer;
    // A refresh token works once: a late answer to the old token must not spend the new one.
    if (request.sentToken !== token.accessToken) return replay();
    const running = this.#renewals.get(token.accessToken);
    if (running) {
      return running.sendAgain(async () => ((await running.isDone) ? replay() : answer));
    }
    this.#throwLastFailure(request);
    const renewal = this.#begin(token, answer);
    // Whoever came meanwhile goes first.
    return (await renewal.isDone) ? renewal.sendAgain(replay) : answer;
  }

  /** Where it counts for this request, too. */
  #throwLastFailure({ sentAt = 0, isBackground }: HttpRequestConfig): void {
    const { gentle } = this.rules;
    const failure = this.#failure;
    if (!gentle || !failure) return;
    const isFresh = performance.now() - failure.at < gentle.rest;
    if (sentAt < failure.at || (isBackground && isFresh)) throw failure.error;
  }

  #begin(token: Token, answer: HttpAnswer): Renewal {
    const { name, gentle } = this.rules;
    const isDone = oneAtATime(name, () => this.#renew(token, answer))
      .catch((error) => {
        this.rules.log(`Failed to refresh token: ${errorText(error)}`);
        this.#failure = { error, at: performance.now() };
        if (gentle) throw error;
        return false;
      })
      .finally(() => this.#renewals.delete(token.accessToken));
    const renewal = { isDone, sendAgain: gentle ? inTurn() : atOnce };
    this.#renewals.set(token.accessToken, renewal);
    return renewal;
  }

  /** Another tab may have renewed it while this one waited for its turn. */
  async #renew(token: Token, answer: HttpAnswer): Promise<boolean> {
    const stored = await this.rules.read(answer.config);
    if (!stored) return false;
    return stored.accessToken !== token.accessToken || this.rules.renew(stored, answer);
  }
}

const atOnce: Renewal['sendAgain'] = (request) => request();

/** A renewal goes on for others; who has called off his request does not wait for it. */
function unlessAborted<T>(answer: Promise<T>, signal: AbortSignal | undefined): Promise<T> {
  if (!signal) return answer;
  return new Promise((resolve, reject) => {
    const leave = () => reject(new HostError('cancelled'));
    if (signal.aborted) leave();
    signal.addEventListener('abort', leave);
    answer.then(resolve, reject).finally(() => signal.removeEventListener('abort', leave));
  });
}
