import {
  createServer,
  type IncomingHttpHeaders,
  type IncomingMessage,
  type ServerResponse,
} from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Fault, Faults } from './faults';
import { Journal } from './journal';
import { Reply } from './reply';

/** A request as the routes see it. */
export interface Call {
  method: string;
  path: string;
  /** What stood in the route's ":name" places and, as "rest", in place of its "*". */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: Buffer;
  /** The body read as JSON. A body that is none answers the request with status 400. */
  json<T>(): T;
  /** The address under which the caller reaches this server, e.g. "http://127.0.0.1:4610". */
  address: string;
}

/** Answers a request: a `Reply`, or any other value as JSON with status 200. */
export type Handler = (call: Call) => unknown;

interface Route {
  method: string;
  pattern: RegExp;
  handler: Handler;
}

/** Paths below this one are about the stand-in itself; they are neither written down nor disturbed. */
const CONTROL = '/standin/';

/**
 * One stand-in server: routes, a journal of all requests, and faults that anybody may set from
 * outside. `docs/standins.md` tells how to talk to it.
 */
export class StandinServer {
  readonly journal = new Journal();
  readonly faults = new Faults();
  #routes: Route[] = [];
  #server = createServer((request, response) => void this.#serve(request, response));
  #pauses = new Set<NodeJS.Timeout>();
  #expired: () => unknown;

  /** `expired` is how this server says that a token has expired. */
  constructor(expired: () => unknown = () => Reply.json({ error: 'token expired' }, 401)) {
    this.#expired = expired;
    this.route('GET', `${CONTROL}requests`, ({ query }) => {
      const filter = {
        path: query.get('path') ?? undefined,
        method: query.get('method') ?? undefined,
        after: query.has('after') ? Number(query.get('after')) : undefined,
      };
      const wait = Number(query.get('wait') ?? 0);
      return wait > 0 ? this.journal.wait(filter, wait) : this.journal.read(filter);
    });
    this.route('DELETE', `${CONTROL}requests`, () => this.journal.clear());
    this.route('GET', `${CONTROL}faults`, () => this.faults.all);
    this.route('POST', `${CONTROL}faults`, (call) => this.faults.set(call.json()));
    this.route('DELETE', `${CONTROL}faults`, () => this.faults.clear());
  }

  /** Method "*" takes any; in a path ":name" takes one part and a "*" at the end all the rest. */
  route(method: string, path: string, handler: Handler): void {
    const pattern = path
      .replace(/[.+?^${}()|[\]\\]/g, '\\$&')
      .replace(/:(\w+)/g, '(?<$1>[^/]+)')
      .replace(/\*$/, '(?<rest>.*)');
    this.#routes.push({ method, pattern: new RegExp(`^${pattern}$`), handler });
  }

  /** Listens on the loopback address only; answers the server's address. Port 0: any free one. */
  async listen(port = 0): Promise<string> {
    await new Promise<void>((resolve, reject) => {
      this.#server.once('error', reject);
      this.#server.listen(port, '127.0.0.1', resolve);
    });
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  async close(): Promise<void> {
    for (const pause of this.#pauses) clearTimeout(pause);
    const closed = new Promise((resolve) => this.#server.close(resolve));
    this.#server.closeAllConnections();
    await closed;
  }

  async #serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    try {
      const address = `http://${request.headers.host ?? '127.0.0.1'}`;
      const url = new URL(request.url ?? '/', address);
      const call: Call = {
        method: request.method ?? 'GET',
        path: url.pathname,
        params: {},
        query: url.searchParams,
        headers: request.headers,
        body: await readBody(request),
        json: () => readJson(call.body),
        address,
      };
      if (call.path.startsWith(CONTROL)) return await send(response, await this.#answer(call));

      const { method, path, headers, body } = call;
      const entry = this.journal.write({ method, path, query: [...call.query], headers, body });
      response.once('finish', () => this.journal.answered(entry, response.statusCode));
      const fault = this.faults.take(method, path);
      if (fault?.delay) await this.#pause(fault.delay);
      if (fault?.noAnswer || fault?.cut) {
        this.journal.answered(entry, 0);
        if (fault.cut) request.socket.destroy();
        return;
      }
      const answer = (fault && this.#faulty(fault)) ?? (await this.#answer(call));
      if (fault?.cutAfter) await sendBeginning(response, answer, fault.cutAfter);
      else if (fault?.pace) await send(response, slowly(answer, fault.pace));
      else await send(response, answer);
    } catch (error) {
      // The other side went away, or a film was closed half-way.
      if (response.headersSent || response.destroyed) return void response.destroy();
      console.error('stand-in:', error);
      await send(response, Reply.json({ code: 500, msg: `${error}`, success: false }, 500));
    }
  }

  async #answer(call: Call): Promise<unknown> {
    for (const { method, pattern, handler } of this.#routes) {
      if (method !== '*' && method !== call.method) continue;
      const match = pattern.exec(call.path);
      if (!match) continue;
      for (const [name, value] of Object.entries(match.groups ?? {})) {
        call.params[name] = decodeURIComponent(value);
      }
      try {
        return await handler(call);
      } catch (error) {
        if (error instanceof Reply) return error;
        throw error;
      }
    }
    return Reply.json({ code: 404, msg: `no such path: ${call.path}`, success: false }, 404);
  }

  /** The answer that a fault asks for; undefined when it only takes time. */
  #faulty({ status, location, code, msg, expired, body }: Fault): unknown {
    if (expired) return this.#expired();
    if (location) return Reply.redirect(location, status ?? 307);
    if (typeof body === 'string') return new Reply(status ?? 200, body);
    if (body !== undefined) return Reply.json(body, status);
    if (status === undefined && code === undefined && msg === undefined) return undefined;
    return Reply.json(
      { code: code ?? status ?? 500, msg: msg ?? '服务器繁忙', success: false, data: null },
      status,
    );
  }

  #pause(milliseconds: number): Promise<void> {
    return new Promise((resolve) => {
      const pause = setTimeout(() => {
        this.#pauses.delete(pause);
        resolve();
      }, milliseconds);
      this.#pauses.add(pause);
    });
  }
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks);
}

function readJson<T>(body: Buffer): T {
  try {
    return JSON.parse(body.toString()) as T;
  } catch {
    throw Reply.json({ code: 400, msg: 'the body is no JSON', success: false }, 400);
  }
}

async function send(response: ServerResponse, answer: unknown): Promise<void> {
  const { status, headers, body } = answer instanceof Reply ? answer : Reply.json(answer);
  response.writeHead(status, headers);
  if (body instanceof Readable) await pipeline(body, response);
  else response.end(body ?? undefined);
}

const PIECES_A_SECOND = 10;

/** The same answer, whose body comes in small pieces. */
function slowly(answer: unknown, pace: number): Reply {
  const { status, headers, body } = answer instanceof Reply ? answer : Reply.json(answer);
  async function* pieces() {
    const whole = body instanceof Readable ? await buffer(body) : Buffer.from(body ?? '');
    const size = Math.ceil(pace / PIECES_A_SECOND);
    for (let start = 0; start < whole.length; start += size) {
      yield whole.subarray(start, start + size);
      await sleep(1000 / PIECES_A_SECOND);
    }
  }
  return new Reply(status, Readable.from(pieces()), headers);
}

async function sendBeginning(
  response: ServerResponse,
  answer: unknown,
  length: number,
): Promise<void> {
  const { status, headers, body } = answer instanceof Reply ? answer : Reply.json(answer);
  response.writeHead(status, headers);
  const whole = body instanceof Readable ? await buffer(body) : Buffer.from(body ?? '');
  response.write(whole.subarray(0, length), () => response.destroy());
}
