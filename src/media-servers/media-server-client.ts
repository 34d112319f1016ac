import type { AxiosRequestConfig } from 'axios';
import { fullAddress } from '../base/http/addresses';
import { CurlLoggerDioInterceptor } from '../base/http/curl-logger';
import {
  answerOf,
  createHttpClient,
  type HttpClient,
  type HttpInterceptor,
} from '../base/http/http-client';
import { serverQueryText } from './query-text';

declare module 'axios' {
  interface AxiosRequestConfig {
    /** How many redirects have led here. */
    redirects?: number;
  }
}

interface ClientOptions {
  /** In milliseconds. */
  readonly timeout?: number;
  readonly signal?: AbortSignal;
  /** A relay may send us on to another host: with a 307, and over https. */
  readonly mayLeaveHost?: boolean;
}

const MOST_REDIRECTS = 5;

/**
 * A client that carries logins: it follows redirects itself, with method, body and headers as they
 * were, and only to where the login may be known.
 */
export function createServerClient(options: ClientOptions = {}): HttpClient {
  const { mayLeaveHost = false, ...others } = options;
  const redirects: HttpInterceptor = {
    onRequest: (request) => Object.assign(request, { maxRedirects: 0 }),
    onError(error) {
      const next = redirectOf(error, mayLeaveHost);
      if (!next) throw error;
      return client.request(next);
    },
  };
  const client: HttpClient = createHttpClient([new CurlLoggerDioInterceptor(), redirects], {
    ...others,
    writeQuery: serverQueryText,
  });
  return client;
}

/** The same request to where the server has sent it; null when it must not go there. */
function redirectOf(error: unknown, mayLeaveHost: boolean): AxiosRequestConfig | null {
  const answer = answerOf(error);
  const location = answer?.headers.location;
  if (!answer || typeof location !== 'string' || ![301, 302, 307, 308].includes(answer.status)) {
    return null;
  }
  const { config } = answer;
  const redirects = (config.redirects ?? 0) + 1;
  const from = new URL(fullAddress(config));
  if (redirects > MOST_REDIRECTS || !URL.canParse(location, from)) return null;
  const to = new URL(location, from);
  const isOwn = to.hostname === from.hostname && !(isSafe(from) && !isSafe(to));
  const isRelayed = mayLeaveHost && answer.status === 307 && isSafe(to);
  if (!isOwn && !isRelayed) return null;
  // Our query goes along as it was written, whatever the server has made of it.
  const hasQuery = Object.keys(config.params ?? {}).length > 0;
  return { ...config, url: to.origin + to.pathname + (hasQuery ? '' : to.search), redirects };
}

function isSafe({ protocol }: URL): boolean {
  return protocol === 'https:';
}
