import { afterAll, beforeAll, expect, test } from 'vitest';
import { StandinControl } from './control';
import { StandinServer } from './server';

const server = new StandinServer();
server.route('POST', '/films/:id/play', ({ params, json }) => ({ id: params.id, got: json() }));
let control: StandinControl;

beforeAll(async () => {
  control = new StandinControl(await server.listen());
});
afterAll(() => server.close());

const play = (query = '') =>
  fetch(`${control.address}/films/%E7%8C%AB/play${query}`, { method: 'POST', body: '[1]' });

test('writes down what it got, in the order in which it was sent', async () => {
  expect(await (await play('?b=2&a=1&b=')).json()).toEqual({ id: '猫', got: [1] });
  // The status is noted when the response finishes, which the caller may not wait for; a plain
  // read could come too early.
  const [written] = await control.waitFor({ path: '/films/*', method: 'POST' });
  expect(written).toMatchObject({
    path: '/films/%E7%8C%AB/play',
    query: [
      ['b', '2'],
      ['a', '1'],
      ['b', ''],
    ],
    headers: { 'content-type': 'text/plain;charset=UTF-8' },
    body: '[1]',
    status: 200,
  });
  expect(await control.requests({ after: written!.id })).toEqual([]);
});

test('fails as told, as often as told, and then answers again', async () => {
  // The fault set last strikes first: one cut, one 503, then 402 twice.
  await control.setFault({ path: '/films/*', code: 402, times: 2 });
  await control.setFault({ path: '/films/*', status: 503, times: 1 });
  await control.setFault({ path: '/films/*', cut: true, times: 1 });
  await expect(play()).rejects.toThrow();
  expect((await play()).status).toBe(503);
  expect(await (await play()).json()).toMatchObject({ code: 402, success: false });
  // Still the second 402: a fault with only a code goes out with HTTP status 200. The usual answer
  // returns with the fifth request.
  expect((await play()).status).toBe(200);
  expect(await (await play()).json()).toMatchObject({ id: '猫' });
});

test('keeps silent when told to, without holding up its own end', async () => {
  await control.setFault({ path: '/films/*', noAnswer: true });
  const [last] = (await control.requests()).slice(-1);
  const stopped = new AbortController();
  const answer = fetch(`${control.address}/films/1/play`, {
    method: 'POST',
    signal: stopped.signal,
  });
  // A request kept back counts as answered with status 0, so this wait ends although the fetch
  // still hangs.
  expect(await control.waitFor({ after: last!.id })).toMatchObject([{ status: 0 }]);
  stopped.abort();
  await expect(answer).rejects.toThrow();
  // Without `times` the fault would also swallow the next request.
  await control.clearFaults();
  expect((await play()).status).toBe(200);
});
