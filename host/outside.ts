import http, { type IncomingHttpHeaders, type IncomingMessage } from 'node:http';
import https from 'node:https';
import { pipeline, type Readable } from 'node:stream';
import { createBrotliDecompress, createGunzip, createInflate } from 'node:zlib';
import { HostError } from '../src/host/host';

export interface OutsideRequest {
  method: string;
  url: string;
  headers?: Record<string, string>;
  body?: Uint8Array | null;
  /** Milliseconds until the answer has begun, and for a pause within it. */
  timeout?: number;
  /** For films: whoever watches may pause as long as he likes. */
  pausesAllowed?: boolean;
  followRedirects?: boolean;
  /** Changes nothing at the server, so that it may be sent twice; absent: as its method says. */
  repeatable?: boolean;
  /** Names of headers that are meant for this host alone; `Authorization` and `Cookie` always are. */
  secretHeaders?: readonly string[];
  signal?: AbortSignal;
}

export interface OutsideAnswer {
  status: number;
  statusText: string;
  headers: Record<string, string>;
  url: string;
  /** The body, unpacked. */
  body: Readable;
}

const NOT_ASCII = /[^\0-\x7f]/;

/**
 * Servers close a connection after some seconds of silence, often just when it is used again. So one
 * that rests is dropped before that; in milliseconds.
 */
const LONGEST_REST = 3000;
const agents = {
  'http:': new http.Agent({ keepAlive: true, timeout: LONGEST_REST }),
  'https:': new https.Agent({ keepAlive: true, timeout: LONGEST_REST }),
};

const READING = ['GET', 'HEAD', 'OPTIONS', 'PROPFIND'];

/** Sends a request to another server. Headers go out as they are given. */
export async function requestOutside(request: OutsideRequest): Promise<OutsideAnswer> {
  let next = request;
  for (let redirects = 0; ; redirects++) {
    const answer = await send(next);
    const location = answer.headers.location;
    const redirected = location !== undefined && [301, 302, 303, 307, 308].includes(answer.status);
    if (!redirected || request.followRedirects === false) return answer;
    answer.body.destroy();
    if (redirects === 20) throw new HostError('unreachable', 'Too many redirects');
    next = followRedirect(next, answer.status, location);
  }
}

function followRedirect(request: OutsideRequest, status: number, location: string): OutsideRequest {
  const url = new URL(location, request.url);
  const becomesGet = status === 303 || (status < 303 && request.method.toUpperCase() === 'POST');
  const dropped = new Set(becomesGet ? ['content-type', 'content-length'] : []);
  dropped.add('host');
  if (!mayKnowSecrets(url, new URL(request.url))) {
    for (const name of ['authorization', 'cookie', ...(request.secretHeaders ?? [])]) {
      dropped.add(name.toLowerCase());
    }
  }
  const headers = Object.entries(request.headers ?? {});
  return {
    ...request,
    url: url.href,
    method: becomesGet && request.method.toUpperCase() !== 'HEAD' ? 'GET' : request.method,
    body: becomesGet ? null : request.body,
    headers: Object.fromEntries(headers.filter(([name]) => !dropped.has(name.toLowerCase()))),
  };
}

/** A server may move to another port or to https; whoever listens on the way back learns nothing. */
function mayKnowSecrets(to: URL, from: URL): boolean {
  return to.hostname === from.hostname && (to.protocol === 'https:' || from.protocol === 'http:');
}

function send(request: OutsideRequest): Promise<OutsideAnswer> {
  return new Promise((resolve, reject) => {
    const url = parseUrl(request.url);
    const headers = mapValues(request.headers ?? {}, toWireText);
    const names = new Set(Object.keys(headers).map((name) => name.toLowerCase()));
    if (!names.has('accept-encoding')) headers['Accept-Encoding'] = 'gzip, deflate, br';
    if (request.body && !names.has('content-length')) {
      headers['Content-Length'] = String(request.body.length);
    }
    const client = url.protocol === 'https:' ? https : http;
    const outgoing = client.request(url, {
      method: request.method.toUpperCase(),
      headers,
      agent: agents[url.protocol as keyof typeof agents],
      signal: request.signal,
    });
    let begun: IncomingMessage | null = null;
    const limit = limitTime(request.timeout, () => {
      const error = new HostError('timeout', `No answer from ${url.host}`);
      (begun ?? outgoing).destroy(error);
    });
    const fail = (error: Error) => {
      limit.end();
      const hasDied = outgoing.reusedSocket && !begun && CLOSED.includes(codeOf(error));
      if (hasDied && isRepeatable(request)) resolve(send(request));
      else reject(outsideError(error, url));
    };
    outgoing.on('error', fail);
    // Nobody asked for another protocol; without this the request would never end.
    outgoing.on('upgrade', (_answer, socket) => {
      socket.destroy();
      fail(new HostError('unreachable', `${url.host} wants to speak otherwise`));
    });
    outgoing.on('response', (incoming) => {
      begun = incoming;
      if (request.pausesAllowed) limit.end();
      else incoming.on('data', limit.extend).on('close', limit.end).pause();
      const body = unpack(incoming);
      // Whoever reads the body gets its error; before that it must not end the host.
      for (const stream of [incoming, body]) stream.on('error', () => {});
      resolve({
        status: incoming.statusCode ?? 0,
        statusText: incoming.statusMessage ?? '',
        headers: plainHeaders(incoming.headers),
        url: url.href,
        body,
      });
    });
    outgoing.end(request.body ?? undefined);
  });
}

/** What the system says of a connection that the server has closed. */
const CLOSED = ['ECONNRESET', 'EPIPE'];
const codeOf = (error: Error) => (error as NodeJS.ErrnoException).code ?? '';

function isRepeatable({ repeatable, method }: OutsideRequest): boolean {
  return repeatable ?? READING.includes(method.toUpperCase());
}

function parseUrl(text: string): URL {
  const url = URL.canParse(text) ? new URL(text) : null;
  if (url?.protocol === 'http:' || url?.protocol === 'https:') return url;
  throw new HostError('unreachable', 'Not an address of a web server');
}

function limitTime(timeout: number | undefined, onEnd: () => void) {
  if (!timeout) return { extend: () => {}, end: () => {} };
  const timer = setTimeout(onEnd, timeout);
  return { extend: () => void timer.refresh(), end: () => clearTimeout(timer) };
}

/** Errors of the network in the few words that the app knows. */
export function outsideError(error: unknown, url?: URL): HostError {
  if (error instanceof HostError) return error;
  const { name, code, message } = error as NodeJS.ErrnoException;
  if (name === 'AbortError') return new HostError('cancelled');
  if (/CERT|LEAF_SIGNATURE/.test(code ?? ''))
    return new HostError('untrusted', `${url?.host}: ${code}`);
  if (code === 'ETIMEDOUT') return new HostError('timeout', `No answer from ${url?.host}`);
  return new HostError('unreachable', `${url?.host ?? 'The server'}: ${code ?? message}`);
}

function plainHeaders(headers: IncomingHttpHeaders): Record<string, string> {
  const plain: Record<string, string> = {};
  for (const [name, value] of Object.entries(headers)) {
    if (value !== undefined) {
      plain[name] = fromWireText(Array.isArray(value) ? value.join('\n') : value);
    }
  }
  return plain;
}

/** Node writes and reads the bytes of headers one by one; other letters travel as UTF-8. */
export function toWireText(value: string): string {
  return NOT_ASCII.test(value) ? Buffer.from(value).toString('latin1') : value;
}

function fromWireText(value: string): string {
  if (!NOT_ASCII.test(value)) return value;
  const text = Buffer.from(value, 'latin1').toString();
  return text.includes('\ufffd') ? value : text;
}

function mapValues(headers: Record<string, string>, change: (value: string) => string) {
  return Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, change(value)]));
}

/** No server sends more in earnest; in bytes. */
const LONGEST_ANSWER = 256 * 1024 * 1024;

/** The pieces of a body that is kept whole; an answer without an end fails. */
export async function* limited(body: Readable): AsyncGenerator<Uint8Array> {
  let length = 0;
  for await (const piece of body as AsyncIterable<Uint8Array>) {
    length += piece.length;
    if (length > LONGEST_ANSWER) throw new HostError('unreachable', 'The answer has no end');
    yield piece;
  }
}

function unpack(incoming: IncomingMessage): Readable {
  const encoding = incoming.headers['content-encoding']?.toLowerCase();
  const unpacker =
    encoding === 'gzip' || encoding === 'x-gzip'
      ? createGunzip()
      : encoding === 'deflate'
        ? createInflate()
        : encoding === 'br'
          ? createBrotliDecompress()
          : null;
  const bodyless = incoming.statusCode === 204 || incoming.statusCode === 304;
  if (!unpacker || bodyless || incoming.headers['content-length'] === '0') return incoming;
  // An error of either side surfaces where the body is read.
  return pipeline(incoming, unpacker, () => {});
}
