import axios, {
  AxiosError,
  type AxiosInstance,
  type AxiosResponse,
  type InternalAxiosRequestConfig,
  isCancel,
} from 'axios';
import { HostError } from '../../host/host';
import { parseJson, toJsonText } from '../json';
import { type Query, queryText } from './addresses';
import { hostAdapter } from './host-adapter';

export type HttpClient = AxiosInstance;
export type HttpAnswer = AxiosResponse;
export type HttpRequestConfig = InternalAxiosRequestConfig;

/**
 * What a client does around each request. Steps run in the order in which the interceptors are
 * given, for requests and for answers alike. `onError` either throws or answers in place of the
 * failed request.
 */
export interface HttpInterceptor {
  onRequest?(request: HttpRequestConfig): HttpRequestConfig | Promise<HttpRequestConfig>;
  onResponse?(answer: HttpAnswer): HttpAnswer | Promise<HttpAnswer>;
  onError?(error: unknown): HttpAnswer | Promise<HttpAnswer>;
}

const THIRTY_SECONDS = 30_000;

export interface HttpClientOptions {
  /** In milliseconds. */
  readonly timeout?: number;
  /** For servers that are particular about the text of a query. */
  readonly writeQuery?: (query: Query) => string;
  /** Ends all requests of the client. */
  readonly signal?: AbortSignal;
}

/**
 * A client for other servers: no base address, no headers of its own. Bodies that are plain values
 * travel as JSON, `FormData` as a multipart form, `URLSearchParams` as a form. Answers come as
 * decoded JSON without a changed digit, and as text where they are no JSON; `responseType` "text"
 * and "arraybuffer" leave them as they are. A status outside 200 to 299 is an `AxiosError`.
 */
export function createHttpClient(
  interceptors: readonly HttpInterceptor[] = [],
  { timeout = THIRTY_SECONDS, writeQuery = queryText, signal }: HttpClientOptions = {},
): HttpClient {
  const client = axios.create({
    adapter: hostAdapter,
    timeout,
    paramsSerializer: { serialize: (params) => writeQuery(params) },
    transformRequest: [encodeBody],
    transformResponse: [decodeBody],
  });
  // Otherwise every request would carry an "Accept" that nobody asked for.
  client.defaults.headers.common = {};
  // axios runs request steps last one first.
  for (const { onRequest } of interceptors.map(bound).reverse()) {
    if (onRequest) client.interceptors.request.use(onRequest);
  }
  client.interceptors.request.use(nameContentType);
  if (signal) client.interceptors.request.use((request) => endWith(signal, request));
  for (const { onResponse, onError } of interceptors.map(bound)) {
    client.interceptors.response.use(onResponse, onError);
  }
  return client;
}

function bound(interceptor: HttpInterceptor): HttpInterceptor {
  return {
    onRequest: interceptor.onRequest?.bind(interceptor),
    onResponse: interceptor.onResponse?.bind(interceptor),
    onError: interceptor.onError?.bind(interceptor),
  };
}

/** A request may have a signal of its own besides the client's. */
function endWith(signal: AbortSignal, request: HttpRequestConfig): HttpRequestConfig {
  const own = request.signal as AbortSignal | undefined;
  request.signal = own ? AbortSignal.any([own, signal]) : signal;
  return request;
}

/** Before all other steps: a logged request without its content type could not be sent again. */
function nameContentType(request: HttpRequestConfig): HttpRequestConfig {
  const { data, headers } = request;
  if (data instanceof URLSearchParams) {
    headers.setContentType('application/x-www-form-urlencoded', false);
  } else if (!isEncoded(data)) headers.setContentType('application/json', false);
  return request;
}

function encodeBody(body: unknown): unknown {
  if (isEncoded(body)) return body ?? undefined;
  return body instanceof URLSearchParams ? body.toString() : toJsonText(body);
}

/** Nothing, or what travels as it is. */
function isEncoded(body: unknown): boolean {
  return (
    body === null ||
    body === undefined ||
    typeof body === 'string' ||
    body instanceof Uint8Array ||
    body instanceof FormData
  );
}

function decodeBody(this: { responseType?: string }, body: unknown): unknown {
  if (typeof body !== 'string' || this.responseType === 'text' || body === '') return body;
  try {
    return parseJson(body);
  } catch {
    return body;
  }
}

/** The answer that came with a failure, if one did. */
export function answerOf(error: unknown): HttpAnswer | undefined {
  return error instanceof AxiosError ? error.response : undefined;
}

/** The request, or the statement for the database, was called off: nobody needs to hear of it. */
export function isCancelled(error: unknown): boolean {
  return isCancel(error) || (error instanceof HostError && error.code === 'cancelled');
}
