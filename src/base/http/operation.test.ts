/*
 * Sends calls of a small table of operations through a real client to a test host, and checks both
 * directions: which URL, headers and body text a call becomes, and how the answer is decoded or
 * refused. `serve` installs a host with a fixed reply and hands back the service together with the
 * list of requests that this host has seen. The last test needs no host, since joining addresses
 * only works on texts.
 */
import { describe, expect, it, vi } from 'vitest';
import { baseResponseInfo, strictEnvelope } from '../../backend/envelope';
import { integer, lenientList, list, record, text } from '../json-readers';
import { combineBaseUrls } from './addresses';
import { createHttpClient } from './http-client';
import { connectTestHost } from './http-fixture';
import { createService, type Operations } from './operation';

const book = record({ title: text, year: integer });
/**
 * `as const` keeps the keys as literal types, from which the arguments of each function are
 * derived: 'b' must be given, 'a?' may be missing or null.
 */
const operations = {
  find: {
    method: 'GET',
    path: '/find?fixed=1',
    query: ['b', 'a?', 'c?'],
    answer: baseResponseInfo,
  },
  store: {
    method: 'POST',
    path: '/store',
    query: ['shelf'],
    body: list(book),
    headers: ['sign?'],
    answer: baseResponseInfo,
  },
  lend: {
    method: 'POST',
    path: '/users/{user}/books/{book}',
    query: ['until'],
    form: ['note', 'hint?'],
    answer: baseResponseInfo,
  },
  strict: { method: 'GET', path: '/strict', answer: record(strictEnvelope) },
  books: { method: 'GET', path: '/books', answer: record({ data: lenientList(book) }) },
  words: { method: 'GET', path: '/words', answer: (body) => body as string, format: 'text' },
} as const satisfies Operations;

/**
 * A text goes out as it is, anything else as JSON: '' is therefore an answer without a body, not
 * the JSON text `""`.
 */
function serve(body: unknown, status = 200) {
  const { requests } = connectTestHost(() => ({ status, body }));
  return {
    requests,
    service: createService(operations, createHttpClient(), 'https://media.test/'),
  };
}

describe('an operation', () => {
  it('sends query keys in their order and leaves absent ones out', async () => {
    const { requests, service } = serve({ code: 200 });
    // The order of the call, c, a, b, must not show in the URL. Null drops `a`, whereas the empty
    // text of `c` is still sent, as "c=".
    const { data, response } = await service.find({ c: '', a: null, b: 'x y&z/好' });
    expect(requests[0]).toMatchObject({
      method: 'GET',
      url: 'https://media.test/find?fixed=1&b=x%20y%26z%2F%E5%A5%BD&c=',
      headers: {},
      body: null,
    });
    expect(data).toEqual({ code: 200, msg: null, success: null });
    expect(response.status).toBe(200);
  });

  it('writes every key of a body, absent ones as null, and sends a header when it has one', async () => {
    const { requests, service } = serve({ code: 200 });
    await service.store({ shelf: 3 }, [{ year: 1999 }], { sign: 'abc' });
    // `sign` may be missing, but the table names headers, so an object for them keeps its place as
    // the third value.
    await service.store({ shelf: 3 }, [], {});
    expect(requests[0]).toMatchObject({
      text: '[{"title":null,"year":1999}]',
      headers: { 'Content-Type': 'application/json', sign: 'abc' },
    });
    expect(requests[1]!.text).toBe('[]');
    expect(requests[1]!.headers).not.toHaveProperty('sign');
  });

  it('fills places of the path, and sends a form as a page does', async () => {
    const { requests, service } = serve({ code: 200 });
    // One object serves path and query. The slash in "a/b" is encoded, or it would add a segment
    // to the path. A space becomes %20 in the query but "+" in the form.
    await service.lend({ user: 'a/b', book: 7, until: 'x y' }, { note: '好 1' });
    expect(requests[0]).toMatchObject({
      url: 'https://media.test/users/a%2Fb/books/7?until=x%20y',
      headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
      text: 'note=%E5%A5%BD+1',
    });
  });

  it.each([
    ['a code that is a text', { code: '200' }],
    ['a list', []],
    ['no body', ''],
    ['a page', '<html></html>'],
  ])('fails on %s', async (_what, body) => {
    // The empty body is refused before the reader runs, with "no body"; the list gets as far as
    // the record reader, which wants an object.
    await expect(serve(body).service.find({ b: 1 })).rejects.toThrow(/expected|no body/);
  });

  it('fails on an error status without reading the envelope', async () => {
    // The body alone would be readable, so the failure can only come from the status.
    const failure = serve({ code: 200 }, 500).service.find({ b: 1 });
    await expect(failure).rejects.toMatchObject({ response: { status: 500 } });
  });

  it('reads strictly, leniently or not at all, as its line says', async () => {
    await expect(serve({ code: 200 }).service.strict()).rejects.toThrow('msg');
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    // Two of the four are left out: 5 is no object, and 'x' is no whole number. A missing field is
    // no reason to drop an item; it becomes null.
    const items = [{ title: 'a' }, 5, { year: 'x' }, { year: 7 }];
    expect((await serve({ data: items }).service.books()).data.data).toEqual([
      { title: 'a', year: null },
      { title: null, year: 7 },
    ]);
    expect((await serve({ data: 'none' }).service.books()).data.data).toBeNull();
    // One warning for each of the two items left out, and one for 'none', which is no list.
    expect(warn).toHaveBeenCalledTimes(3);
    warn.mockRestore();
    expect((await serve('{"a":1}').service.words()).data).toBe('{"a":1}');
  });
});

it('joins a service to its own address, or to the one of its client', () => {
  // A blank address counts as none, a relative one is joined with a single slash, and a full one
  // replaces that of the client.
  expect(combineBaseUrls('https://client.test', ' ')).toBe('https://client.test');
  expect(combineBaseUrls('https://client.test/a/', 'b')).toBe('https://client.test/a/b');
  expect(combineBaseUrls('https://client.test', 'https://own.test')).toBe('https://own.test');
});
