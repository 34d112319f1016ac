/*
 * Drives WebDialogState without rendering it. A handler on the host in memory takes the calls to
 * the web view and notes their id; the tests then send 'allow' and 'event' back under that id and
 * look at the answer, the route and the two flags.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '../../base/scope';
import type { WebViewEvent } from '../../host/host';
import { AccountFixture } from '../account-fixture';
import { policyAddress } from './login-dialog';
import { WebDialogState } from './web-dialog-state';

let app: AccountFixture;
let id: unknown;
const calls = vi.fn();
beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  app = new AccountFixture();
  calls.mockClear();
  // Both helpers below read the id when they are called, so a dialog has to be built before the
  // first tap or event.
  app.host.handle('host.web_view', (method, args) => {
    id = (args as { id: unknown }).id;
    calls(method);
  });
});

/** The user taps a link in the page; true when the page may follow it. */
const tap = (url: string) => app.host.call('host.web_view', 'allow', { id, url });
const tell = (event: Partial<WebViewEvent>) =>
  app.host.call('host.web_view', 'event', { id, event });

test('links to the policies open pages of their own, others stay in the dialog', async () => {
  const url = policyAddress('velmora_private_popup');
  new WebDialogState(url, new Scope());
  expect(await tap(url)).toBe(true);
  expect(await tap('https://policy.test/help')).toBe(true);
  // No policy type can be read from an address that does not parse, so it counts as an ordinary
  // link.
  expect(await tap('no address')).toBe(true);
  expect(app.route).toBeUndefined();
  for (const [type, title] of [
    ['velmora_private', '隐私条款'],
    ['velmora_user_service', '用户协议'],
  ] as const) {
    const policy = `https://policy.test/privacypolicy/api/getLastPolicy?policyType=${type}`;
    // The refusal keeps the consent text in the card, while the policy is pushed as a route of its
    // own.
    expect(await tap(policy)).toBe(false);
    expect(app.route).toEqual({ name: 'WebRoute', args: { title, url: policy } });
  }
});

test('a failed part of the consent page shows the error until the page starts anew', async () => {
  const dialog = new WebDialogState('https://policy.test/', new Scope());
  const seen = async (type: WebViewEvent['type']) => {
    await tell({ type });
    return [dialog.isLoading, dialog.hasError];
  };
  expect(await seen('started')).toEqual([true, false]);
  expect(await seen('error')).toEqual([false, true]);
  // A page can report 'finished' after a failure, so this event ends the loading but leaves the
  // error as it was. The next 'started' is what clears it.
  expect(await seen('finished')).toEqual([false, true]);
  expect(await seen('started')).toEqual([true, false]);
  expect(await seen('finished')).toEqual([false, false]);
});
