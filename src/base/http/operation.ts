import { type Reader, UnreadableError } from '../json-readers';
import { combineBaseUrls, type QueryValue } from './addresses';
import type { HttpAnswer, HttpClient } from './http-client';

/**
 * Operations of a server are lines of data; `createService` makes the functions from them.
 *
 *     const shelfOperations = {
 *       getShelf: { method: 'GET', path: '/shelf', query: ['id', 'language?'], answer: shelfResp },
 *       renameShelf: { method: 'POST', path: '/shelf/name', body: shelfName, answer: baseResponseInfo },
 *     } as const satisfies Operations;
 *
 *     const shelves = createService(shelfOperations, client, address);
 *     const { data, response } = await shelves.getShelf({ id: 7 });
 *
 * - `path` may hold places, as in "/users/{userId}/shelves"; what is put there travels encoded.
 * - `query`, `form` and `headers` hold the keys in the order in which they are sent. A "?" at the end
 *   marks one that may be missing; null and undefined are not sent at all.
 * - `fixed` holds query keys with a value of their own; they follow the others. Where the server
 *   wants them at their place, `query` names them with their value: "Limit=100".
 * - `body` is a codec of `base/json-readers` (`record`, or `list` of one): it puts the keys in order
 *   and writes absent ones as null. It travels as JSON. A `form` travels as a web page sends one.
 * - `answer` reads the decoded body. `format: 'text'` hands it the body as it came instead, "none"
 *   nothing: for servers that may answer without a body.
 * - `repeatable` true marks a POST that only asks, false a GET that uses something up, such as a token:
 *   what only asks is sent again when a kept connection turns out to be closed.
 * - A function takes what its line names, in this order: places and query together, body or form,
 *   headers; then, if need be, `SendOptions`.
 *
 * A function fails with the client's error when no answer with a success status arrives, and with
 * an `UnreadableError` when the body cannot be read. It never judges what an answer says: success is
 * a different code for different callers.
 *
 * How a query is written is the client's affair (`HttpClientOptions`). A subject's records and
 * operations stand together in one file.
 */
export interface Operation {
  readonly method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  readonly path: string;
  readonly query?: readonly string[];
  readonly fixed?: Readonly<Record<string, QueryValue>>;
  readonly headers?: readonly string[];
  readonly body?: { write(value: never): unknown };
  readonly form?: readonly string[];
  readonly answer: Reader<unknown>;
  readonly format?: 'json' | 'text' | 'none';
  readonly repeatable?: boolean;
}
export type Operations = Readonly<Record<string, Operation>>;

/** What a call may ask for beyond its line, always as the last value. */
export interface SendOptions {
  readonly signal?: AbortSignal;
  /** Nobody looks on, so that it may wait for a better moment. */
  readonly isBackground?: boolean;
  /** 0: a redirect is a failure, for bodies that no other server may see. */
  readonly maxRedirects?: 0;
}

/** The decoded answer with the HTTP answer it was read from. */
export interface Answer<T> {
  readonly data: T;
  readonly response: HttpAnswer;
}

type Values<Keys extends string, Value> = {
  [K in Keys as K extends `${string}?` ? never : K]: Value;
} & { [K in Keys as K extends `${infer Name}?` ? Name : never]?: Value | null };

type PlacesOf<Path extends string> = Path extends `${string}{${infer Name}}${infer Rest}`
  ? Name | PlacesOf<Rest>
  : never;
type QueryOf<O> = O extends { query: infer K extends readonly string[] }
  ? Exclude<K[number], `${string}=${string}`>
  : never;
type AddressKeys<O extends Operation> = PlacesOf<O['path']> | QueryOf<O>;

type AddressArgument<O extends Operation> = [AddressKeys<O>] extends [never]
  ? []
  : [address: Values<AddressKeys<O>, QueryValue>];
type BodyArgument<O> = O extends { body: { write(value: infer B): unknown } }
  ? [body: B]
  : O extends { form: infer K extends readonly string[] }
    ? [form: Values<K[number], QueryValue>]
    : [];
type HeadersArgument<O> = O extends { headers: infer K extends readonly string[] }
  ? [headers: Values<K[number], string>]
  : [];

/** The functions that a table of operations offers. */
export type Service<Table extends Operations> = {
  readonly [Name in keyof Table]: (
    ...values: [
      ...AddressArgument<Table[Name]>,
      ...BodyArgument<Table[Name]>,
      ...HeadersArgument<Table[Name]>,
      options?: SendOptions,
    ]
  ) => Promise<Answer<ReturnType<Table[Name]['answer']>>>;
};

export function createService<Table extends Operations>(
  table: Table,
  client: HttpClient,
  address: string,
): Service<Table> {
  const functions = Object.entries(table).map(([name, operation]) => [
    name,
    (...values: unknown[]) => send(client, address, operation, values),
  ]);
  return Object.fromEntries(functions) as Service<Table>;
}

async function send(
  client: HttpClient,
  address: string,
  operation: Operation,
  values: unknown[],
): Promise<Answer<unknown>> {
  const { query = [], format = 'json' } = operation;
  const rest = [...values];
  const places = /\{(\w+)\}/g;
  const isAddressed = operation.path.search(places) >= 0 || query.some((key) => !key.includes('='));
  const given = (isAddressed ? rest.shift() : null) as Record<string, unknown>;
  const body = operation.body?.write(rest.shift() as never);
  const form = operation.form && pick(operation.form, rest.shift());
  const headers = operation.headers && pick(operation.headers, rest.shift());
  const options = rest.shift() as SendOptions | undefined;
  const path = operation.path.replace(places, (_, name) => encodeURIComponent(String(given[name])));
  const response = await client.request({
    method: operation.method,
    url: combineBaseUrls(client.defaults.baseURL ?? '', address) + path,
    params: { ...pick(query, given), ...operation.fixed },
    headers: headers as Record<string, string> | undefined,
    data: form ? new URLSearchParams(form as Record<string, string>) : body,
    responseType: format === 'json' ? 'json' : 'text',
    repeatable: operation.repeatable,
    ...options,
  });
  if (format === 'none') return { data: operation.answer(null), response };
  if (response.data === '') throw new UnreadableError('the answer has no body');
  return { data: operation.answer(response.data), response };
}

/** The values of these keys, in the order of the keys, without those that are absent. */
function pick(keys: readonly string[], values: unknown): Record<string, unknown> {
  const given = (values ?? {}) as Record<string, unknown>;
  return Object.fromEntries(
    keys
      .map((key) => {
        const [name = '', fixed] = key.replace(/\?$/, '').split('=', 2);
        return [name, fixed ?? given[name]];
      })
      .filter(([, value]) => value !== null && value !== undefined),
  );
}
