/*
 * Plays a server whose token runs out, and watches how `TokenRenewal` renews it and sends the
 * refused requests again. The token that the server accepts and the one that the client has stored
 * are kept apart: `expire` changes the first, and a successful renewal copies it to the second.
 * Until then each request is refused with 401, and `served` shows in which order the repeated ones
 * got through.
 */
import { expect, test, vi } from 'vitest';
import { createHttpClient, type HttpClient } from './http-client';
import { connectTestHost } from './http-fixture';
import { TokenRenewal } from './token-renewal';

/** A server that takes the latest token alone; `renew` answers as the test likes. */
function startServer(renew: () => Promise<boolean>) {
  let valid = 'old';
  let stored = 'old';
  const served: string[] = [];
  const refused: string[] = [];
  let mostAtOnce = 0;
  let open = 0;
  connectTestHost(async ({ url, headers }) => {
    const isValid = headers?.token === valid;
    // Only requests with the valid token count, as the refused ones may well overlap.
    mostAtOnce = Math.max(mostAtOnce, isValid ? ++open : 0);
    // Keeps a request open for a moment, so that a second one sent too early would be counted
    // beside it.
    await new Promise((resolve) => setTimeout(resolve, 1));
    (isValid ? served : refused).push(new URL(url).pathname);
    if (!isValid) return { status: 401 };
    open--;
    return { body: {} };
  });
  const rules = {
    name: 'test',
    read: async () => ({ accessToken: stored }),
    sign: ({ headers }, token) => void headers.set('token', token?.accessToken),
    isExpired: ({ status }) => status === 401,
    log: () => {},
    gentle: { rest: 60_000 },
    async renew() {
      const isRenewed = await renew();
      if (isRenewed) stored = valid;
      return isRenewed;
    },
  } satisfies ConstructorParameters<typeof TokenRenewal<{ accessToken: string }>>[0];
  // The interceptor sends repeats through the very client it belongs to, so it gets a function
  // that is called only once `client` is assigned.
  const client: HttpClient = createHttpClient([new TokenRenewal(rules, () => client)]);
  return {
    served,
    mostAtOnce: () => mostAtOnce,
    expire() {
      valid = 'new';
    },
    /** So many requests have met the old token. */
    async refusedSoFar(count: number) {
      await vi.waitFor(() => expect(refused).toHaveLength(count));
    },
    get: (path: string, config = {}) => client.get(`https://server.test${path}`, config),
  };
}

test('who waited for a renewal is served in the order of arrival, the first one last', async () => {
  let finish = (_isRenewed: boolean) => {};
  const renewed = new Promise<boolean>((resolve) => {
    finish = resolve;
  });
  const server = startServer(() => renewed);
  server.expire();
  const left = new AbortController();
  const first = server.get('/first');
  // Waiting for each refusal before the next request fixes the order of arrival; the first one
  // starts the renewal.
  await server.refusedSoFar(1);
  const second = server.get('/second');
  await server.refusedSoFar(2);
  const leaving = server.get('/left', { signal: left.signal });
  await server.refusedSoFar(3);
  const third = server.get('/third');
  await server.refusedSoFar(4);
  left.abort();
  // The renewal is still pending here: a caller who aborts is let go at once.
  await expect(leaving).rejects.toMatchObject({ code: 'cancelled' });
  finish(true);
  await Promise.all([first, second, third]);
  // '/second' and '/third' queued up while the renewal ran; '/first', which began it, joins the
  // queue only after its end.
  expect(server.served).toEqual(['/second', '/third', '/first']);
  expect(server.mostAtOnce()).toBe(1);
});

test('after a renewal that failed work in the background rests, but a user gets a new try', async () => {
  const renew = vi.fn<() => Promise<boolean>>(async () => true);
  renew.mockRejectedValueOnce(new Error('the login server is down'));
  const server = startServer(renew);
  server.expire();
  for (const _ of [1, 2]) {
    // The second round falls within the rest of 60,000 ms and hears the stored error, so `renew`
    // is called just once.
    await expect(server.get('/scan', { isBackground: true })).rejects.toThrow('is down');
  }
  expect(renew).toHaveBeenCalledTimes(1);
  // Not in the background and sent after the failure, this request may start a new renewal;
  // '/scan' then already carries the new token.
  await server.get('/user');
  await server.get('/scan', { isBackground: true });
  expect(server.served).toEqual(['/user', '/scan']);
});
