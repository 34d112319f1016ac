/*
 * Tests the Guangya login against an in-memory host, with a sign-in whose answers each test
 * chooses. The host's handlers record which web views open, and the fake repository records which
 * access tokens are saved. From these the tests tell whether the login ended in the app, moved on
 * to a page or stopped with a message.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '../base/scope';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import type { AppAnswer, DriveSignIn, GrantedToken } from '../sources/drives/drive-sign-in';
import { dialogHost } from '../ui/dialogs/dialog-host';
import type { DriveLoginServices } from './drive-login-state';
import { GuangyaLoginState } from './guangya-login-state';

const callback = 'https://backend.test/guangyaAuthorizeCallback';
const token: GrantedToken = { accessToken: 'a', refreshToken: 'r', expiresIn: 7, answer: {} };

let host: MemoryHost;
/** The web views that were opened, as their ids and the states in their addresses. */
let pages: { id: number; state: string }[];
let saved: string[];
let replaceBy: ReturnType<typeof vi.fn<DriveLoginServices['replaceBy']>>;
let scope: Scope;
beforeEach(() => {
  host = new MemoryHost();
  setHost(host);
  pages = [];
  saved = [];
  replaceBy = vi.fn();
  dialogHost.toasts = [];
  scope = new Scope();
  // The fake address below is the bare state, so the url of an opened view is the secret of that
  // page.
  host.handle('host.web_view', (method, args) => {
    const { id, url } = args as { id: number; url: string };
    if (method === 'open') pages.push({ id, state: url });
  });
  // Vitest runs a function returned from beforeEach after the test, which here ends timers and
  // pages left over.
  return () => scope.close();
});

function begin(signIn: Partial<DriveSignIn>, hasApp = true): GuangyaLoginState {
  // Stands for the answer to opening the drive's app: false sends the login straight to a web
  // page.
  host.handle('host.app', () => hasApp);
  const services = {
    repository: { driveLogin: () => ({ save: async (access: string) => saved.push(access) }) },
    backend: {},
    events: { fire: () => {} },
    replaceBy,
    close: () => {},
  } as unknown as DriveLoginServices;
  const given = {
    title: '',
    callback,
    address: (state: string) => state,
    fetchToken: async () => token,
    // With no account keepLogin skips the sharing, so the fake repository needs no shareAccount.
    fetchAccount: async () => null,
    ...signIn,
  };
  return new GuangyaLoginState(given, { name: 'Browser', args: {} }, services, scope);
}

/**
 * Answers are handed out one per poll, and an Error is thrown instead of returned. The interval of
 * 0 lets the next poll follow without a wait.
 */
const app = (expiresIn: number, ...answers: (AppAnswer | Error)[]) => ({
  askApp: async () => ({
    address: 'gyp://auth',
    interval: 0,
    expiresIn,
    poll: async () => {
      const answer = answers.shift()!;
      if (answer instanceof Error) throw answer;
      return answer;
    },
  }),
});

// Three polls are needed: "pending" and the network error both lead to another one, and the token
// ends the login without a page.
test('the app is asked until it has an answer', async () => {
  const state = begin(app(60, 'pending', new Error('no network'), token));
  await vi.waitFor(() => expect(state.isWaiting).toBe(true));
  await vi.waitFor(() => expect(replaceBy).toHaveBeenCalledWith({ name: 'Browser', args: {} }));
  expect([saved, pages]).toEqual([['a'], []]);
});

// An expiresIn of -1 puts the end in the past, so the first poll is already the last and "pending"
// becomes a timeout.
test.each([
  ['denied', 60, 'Guangya app authorization was denied. Falling back to web login.'],
  ['expired', 60, 'Guangya app authorization expired. Falling back to web login.'],
  ['pending', -1, 'Guangya app authorization timed out. Falling back to web login.'],
] as const)('after "%s" the page follows', async (answer, expiresIn, message) => {
  const state = begin(app(expiresIn, answer));
  await vi.waitFor(() => expect(pages).toHaveLength(1));
  expect(state).toMatchObject({ message, isWaiting: false });
});

test('a drive that cannot be reached is said, and nothing opens', async () => {
  const state = begin({ askApp: () => Promise.reject(new Error('no network')) });
  await vi.waitFor(() => {
    expect(state.message).toBe('Failed to start authorization: no network');
  });
  expect(pages).toEqual([]);
});

test('only the page that was opened last ends the login', async () => {
  // The app does not open, so the empty list of answers is not touched.
  const state = begin(app(60), false);
  const finish = (query: string) => {
    const event = { type: 'finished', url: `${callback}?${query}`, title: '' };
    return host.call('host.web_view', 'event', { id: pages.at(-1)!.id, event });
  };
  await vi.waitFor(() => expect(pages).toHaveLength(1));
  // The encoded blank is trimmed to nothing: a toast appears, but no login starts and the page
  // stays.
  await finish('state=%20');
  expect(dialogHost.toast?.text).toBe('Invalid callback params');

  // A foreign state makes the login fail, and a second page with a new secret takes the place of
  // the first.
  await finish('state=of-somebody-else');
  await vi.waitFor(() => expect(pages).toHaveLength(2));
  expect(state.message).toBe('Login failed: Invalid PKCE state');
  const [first, second] = pages.map((page) => page.state);
  expect(second).toMatch(/^[\w-]{43}$/);
  expect(second).not.toBe(first);
  expect(saved).toEqual([]);

  await finish(`state=${second}`);
  await vi.waitFor(() => expect(replaceBy).toHaveBeenCalledOnce());
  expect(saved).toEqual(['a']);
});
