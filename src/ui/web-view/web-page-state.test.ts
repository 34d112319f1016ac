import { beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '../../base/scope';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { dialogHost } from '../dialogs/dialog-host';
import { WebPageState } from './web-page-state';

let host: MemoryHost;
let id: unknown;
const calls = vi.fn();
beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  host = new MemoryHost();
  setHost(host);
  calls.mockClear();
  host.handle('host.web_view', (method, args) => {
    id = (args as { id: unknown }).id;
    calls(method);
  });
});

/** The user taps a link in the page; true when the page may follow it. */
const tap = (url: string) => host.call('host.web_view', 'allow', { id, url });

test('links for the launcher leave the app; when nothing opens them, the user is told', async () => {
  const scope = new Scope();
  new WebPageState('https://a.test/', 'A', scope);
  const opened = vi.fn().mockReturnValueOnce(true).mockReturnValueOnce(false);
  host.handle('host.app', (_method, args) => opened(args));
  expect(await tap('https://b.test/')).toBe(true);
  expect(await tap('launcher://shop.test/a?b=launcher://c')).toBe(false);
  expect(opened).toHaveBeenCalledWith({ url: 'https://shop.test/a?b=launcher://c' });
  await tap('launcher://shop.test/');
  await vi.waitFor(() => expect(dialogHost.layers).toHaveLength(1));
  scope.close();
  await vi.waitFor(() => expect(calls).toHaveBeenLastCalledWith('close'));
  expect(new WebPageState('', 'A', scope).page).toBeNull();
});
