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
    /** A request that is sent a second time, with a new token: whatever it brings is the answer. */
    isReplay?: boolean;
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
  /** Requests for which nothing is renewed, such as the renewal itself. */
  passes?(request: HttpRequestConfig): boolean;
  log(line: string): void;
}

/**
 * An expired token is never seen by callers: it is renewed once for all requests that met it, and
 * each of them is sent again.
 */
export class TokenRenewal<Token extends AccessToken> implements HttpInterceptor {
  /** True when there is a new token. All requests that met the expired one wait for this. */
  readonly #renewals = new Map<string, Promise<boolean>>();

  constructor(
    private readonly rules: TokenRules<Token>,
    private readonly client: () => HttpClient,
  ) {}

  async onRequest(request: HttpRequestConfig): Promise<HttpRequestConfig> {
    const token = await this.rules.read(request);
    request.sentToken = token?.accessToken ?? null;
    this.rules.sign(request, token);
    return request;
  }

  async onResponse(answer: HttpAnswer): Promise<HttpAnswer> {
    const request = answer.config;
    if (request.isReplay || this.rules.passes?.(request) || !this.rules.isExpired(answer)) {
      return answer;
    }
    try {
      if (!(await this.#hasNewToken(answer))) return answer;
      return await this.client().request({ ...request, isReplay: true });
    } catch (error) {
      this.rules.log(`Failed to refresh token: ${errorText(error)}`);
      return answer;
    }
  }

  /** Some servers say it with an error status. */
  async onError(error: unknown): Promise<HttpAnswer> {
    const answer = answerOf(error);
    if (!answer) throw error;
    const next = await this.onResponse(answer);
    if (next === answer) throw error;
    return next;
  }

  async #hasNewToken(answer: HttpAnswer): Promise<boolean> {
    const request = answer.config;
    const token = await this.rules.read(request);
    if (!token) return false;
    // A refresh token works once: a late answer to the old token must not spend the new one.
    if (request.sentToken !== token.accessToken) return true;
    const running = this.#renewals.get(token.accessToken);
    if (running) return running;
    const renewal = oneAtATime(this.rules.name, () => this.#renew(token, answer)).finally(() => {
      this.#renewals.delete(token.accessToken);
    });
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
