/*
 * Checks how backend requests are signed and how an expired account token is renewed, with a
 * scripted host in place of servers. `connect` stores an outdated token and leaves only the answer
 * to the renewal to the test; other requests get code 200 or 401 depending on their token header.
 * The cases then look at the code that the caller sees, the requests that went out and the token
 * that is left in the store.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { connectTestHost, type Reply, type SentRequest } from '../base/http/http-fixture';
import { HostError } from '../host/host';
import { createBackend } from './backend';
import { MemoryTokens, testSettings } from './backend-fixture';

const isRenewal = (request: SentRequest) => request.url.includes('/user/refreshToken');
const newToken = (access: string, refresh: string) => ({
  body: { code: 200, data: { access_token: access, refresh_token: refresh, expires_in: 60 } },
});

/** A backend that takes the access token "new" alone. `renewal` answers the renewals. */
function connect(renewal: (request: SentRequest) => Reply | Promise<Reply>) {
  // "old" is refused from the start, so the first request of a case already leads to a renewal.
  const tokens = new MemoryTokens({ accessToken: 'old', refreshToken: 'first' });
  const { requests, log } = connectTestHost(
    (request) => {
      if (isRenewal(request)) return renewal(request);
      // The refusal stands in the code of the body, which is where `isExpired` looks for it.
      const isKnown = request.headers!['Blade-Auth'] === 'bearer new';
      return { body: { code: isKnown ? 200 : 401 } };
    },
    { settings: testSettings },
  );
  const { mediaApi, userApi } = createBackend(tokens);
  const codeOf = async () => (await mediaApi.getUserInfo()).data.code;
  return { tokens, requests, log, mediaApi, userApi, codeOf };
}

describe('signing', () => {
  // Only `Date` is faked. That fixes the timestamp, and with it the request id and the signature,
  // while timers and promises run on as usual.
  beforeEach(() => vi.useFakeTimers({ now: 1700000000000, toFake: ['Date'] }));
  afterEach(() => vi.useRealTimers());

  it('signs requests to the account API and authorises all', async () => {
    const { requests, userApi, mediaApi } = connect(() => ({}));
    await userApi.scanningCodeLogin({ requestCode: 'x' });
    await mediaApi.getUserInfo();
    // The media request is searched for by its host, because renewals may stand between the two in
    // the list.
    const [account, media] = [
      requests[0]!,
      requests.find(({ url }) => url.includes('media.test'))!,
    ];
    // The scan login goes out with its own Basic credential, the media request below with the
    // general one.
    expect(account.headers).toMatchObject({
      timestamp: '1700000000000',
      appKey: '57190824',
      language: 'zh-EN',
      appName: 'WeiMoLaAPP',
      appVersion: '1.0.0',
      requestId: 'faa48af05e71e97fade8497f01a2bddf',
      clientType: 'androidPhone',
      scSign: '509d760acbd2c4b562d282480ae035c265451c84ee5fb4abfa4bac35a61b9005',
      Authorization: 'Basic c2Nhbg==',
      'Blade-Auth': 'bearer old',
    });
    // `toEqual` on purpose: it also proves that the media API gets none of the signature headers.
    expect(media.headers).toEqual({
      Authorization: 'Basic YmFja2VuZA==',
      'Blade-Auth': 'bearer old',
    });
  });
});

describe('an expired account token', () => {
  it('is renewed once for all requests that wait, and each of them is sent again once', async () => {
    const { tokens, requests, log, codeOf } = connect(() => newToken('new', 'second'));
    expect(await Promise.all([codeOf(), codeOf(), codeOf()])).toEqual([200, 200, 200]);
    const renewals = requests.filter(isRenewal);
    // The refresh token travels in the address of the renewal and the body stays null, so the
    // check of the log below has to cover addresses as well as headers.
    expect(renewals.map(({ url, body }) => [url.split('?')[1], body])).toEqual([
      [
        'scope=all&grant_type=refresh_token&refresh_token=first&devTenantId=7438160925317648052',
        null,
      ],
    ]);
    // Three refused requests, one renewal for all of them, three repeats.
    expect(requests).toHaveLength(3 + 1 + 3);
    expect(tokens.row).toEqual({ accessToken: 'new', refreshToken: 'second' });
    expect(log.join('\n')).not.toMatch(/bearer (old|new)|refresh_token=first|second/);
  });

  it('spends no second refresh token on a late answer to the old one', async () => {
    const { tokens, requests, codeOf } = connect(() => newToken('new', 'second'));
    const late = codeOf();
    // Replaced right after the call, before an answer can arrive. The 401 then belongs to a token
    // that is no longer stored, and the repeat succeeds with the stored one.
    tokens.row = { accessToken: 'new', refreshToken: 'from a login' };
    expect(await late).toBe(200);
    expect(requests.filter(isRenewal)).toHaveLength(0);
  });

  it('sends a request again only once, whatever the answer', async () => {
    const { requests, codeOf } = connect(() => newToken('also unknown', 'second'));
    expect(await codeOf()).toBe(401);
    // The request, the renewal and one repeat. The repeat is refused too, and its 401 goes to the
    // caller instead of starting another round.
    expect(requests).toHaveLength(3);
  });

  // The last column is the refresh token left afterwards. Only HTTP 400, 401 and 403 erase it; a
  // server error, a refusal inside the body and an incomplete token leave "first" in place for a
  // later try.
  it.each([
    ['HTTP 400', { status: 400 }, null],
    ['HTTP 401', { status: 401 }, null],
    ['HTTP 403', { status: 403 }, null],
    ['HTTP 500', { status: 500 }, 'first'],
    ['code 401', { body: { code: 401 } }, 'first'],
    ['half a token', { body: { data: { access_token: 'new' } } }, 'first'],
  ])('reaches the caller when the renewal ends in %s', async (_what, reply, kept) => {
    const { tokens, requests, codeOf } = connect(() => reply);
    expect(await codeOf()).toBe(401);
    expect(tokens.row?.refreshToken ?? null).toBe(kept);
    // The request and the renewal: without a new token nothing is repeated.
    expect(requests).toHaveLength(2);
  });

  it('stays when the network fails, and when a login has stored another meanwhile', async () => {
    // A `HostError` brings no HTTP status, so it does not count as a refusal.
    const offline = connect(() => {
      throw new HostError('unreachable');
    });
    expect(await offline.codeOf()).toBe(401);
    expect(offline.tokens.row?.refreshToken).toBe('first');

    const replaced = connect(() => {
      // A login that finishes during the renewal. The 400 would erase the token, but the stored
      // refresh token is no longer "first", the one that was refused.
      replaced.tokens.row = { accessToken: 'x', refreshToken: 'from a login' };
      return { status: 400 };
    });
    expect(await replaced.codeOf()).toBe(401);
    expect(replaced.tokens.row?.refreshToken).toBe('from a login');
  });

  it('is nobody’s business when nobody is logged in', async () => {
    const { tokens, requests, codeOf } = connect(() => newToken('new', 'second'));
    tokens.row = null;
    expect(await codeOf()).toBe(401);
    // The answer is a 401 here too, but without a stored token there is nothing to renew.
    expect(requests).toHaveLength(1);
    expect(requests[0]!.headers).not.toHaveProperty('Blade-Auth');
  });
});
