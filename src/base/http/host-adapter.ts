import {
  AxiosError,
  AxiosHeaders,
  type AxiosResponse,
  CanceledError,
  type InternalAxiosRequestConfig,
} from 'axios';
import { host } from '../../host/current';
import { HostError, type HttpResponse } from '../../host/host';
import { UNTRUSTED } from '../mask-secrets';
import { decodeText } from '../old-text';
import { fullAddress } from './addresses';

type Request = InternalAxiosRequestConfig;

declare module 'axios' {
  interface AxiosRequestConfig {
    /** Names of headers that no other host may see, also when a redirect leads there. */
    secretHeaders?: readonly string[];
    /** Whether it may be sent twice, where its method does not tell. */
    repeatable?: boolean;
  }
}

/** Sends what axios prepared through the host, which may set any header and ask any server. */
export async function hostAdapter(request: Request): Promise<AxiosResponse> {
  const { body, contentType } = await encodeForm(request.data);
  const headers = new AxiosHeaders(request.headers);
  if (contentType) headers.setContentType(contentType);
  // axios names one for every request that could have a body.
  if (body === null && request.method !== 'get') headers.delete('Content-Type');
  const answer = await send(request, headers, body);
  const response: AxiosResponse = {
    data: request.responseType === 'arraybuffer' ? answer.body : decodeText(answer.body),
    status: answer.status,
    statusText: answer.statusText,
    headers: readHeaders(answer.headers),
    config: request,
    request: { responseURL: answer.url },
  };
  const isSuccess = request.validateStatus ?? (() => true);
  if (isSuccess(answer.status)) return response;
  throw new AxiosError(
    `Request failed with status code ${answer.status}`,
    answer.status < 500 ? AxiosError.ERR_BAD_REQUEST : AxiosError.ERR_BAD_RESPONSE,
    request,
    response.request,
    response,
  );
}

async function send(request: Request, headers: AxiosHeaders, body: string | Uint8Array | null) {
  try {
    return await host().http.request({
      method: (request.method ?? 'get').toUpperCase(),
      url: fullAddress(request),
      headers: plainHeaders(headers),
      body,
      secretHeaders: request.secretHeaders,
      repeatable: request.repeatable,
      timeout: request.timeout || undefined,
      followRedirects: request.maxRedirects !== 0,
      signal: request.signal as AbortSignal | undefined,
    });
  } catch (error) {
    throw translate(error, request);
  }
}

function translate(error: unknown, request: Request): unknown {
  if (!(error instanceof HostError)) return error;
  if (error.code === 'cancelled') return new CanceledError(error.message, undefined, request);
  return new AxiosError(error.message, codes[error.code] ?? AxiosError.ERR_NETWORK, request);
}

const codes: Readonly<Record<string, string>> = {
  timeout: AxiosError.ECONNABORTED,
  untrusted: UNTRUSTED,
};

function plainHeaders(headers: AxiosHeaders): Record<string, string> {
  return Object.fromEntries(
    Object.entries(headers.toJSON()).map(([name, value]) => [name, String(value)]),
  );
}

/** Cookies hold commas, so they come as a list. */
function readHeaders({ 'set-cookie': cookies, ...others }: HttpResponse['headers']): AxiosHeaders {
  const headers = AxiosHeaders.from(others);
  if (cookies !== undefined) headers.set('set-cookie', cookies.split('\n'));
  return headers;
}

/** The platform writes multipart forms itself; its content type carries the boundary. */
async function encodeForm(data: unknown) {
  if (!(data instanceof FormData)) {
    return { body: (data ?? null) as string | Uint8Array | null, contentType: null };
  }
  const form = new Response(data);
  const body = new Uint8Array(await form.arrayBuffer());
  return { body, contentType: form.headers.get('content-type') };
}
