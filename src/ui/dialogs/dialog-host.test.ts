/*
 * Drives hosts of their own, not the app's, with a made-up top page: changing `page` stands for
 * opening another one. Layers keep the page they were opened over, which decides what the back key
 * and `keepOnly` reach.
 */
import { expect, test } from 'vitest';
import { DialogHost } from './dialog-host';

test('the back key closes dialogs of the top page, and not those that refuse', () => {
  let page = 1;
  const dialogs = new DialogHost(() => page);
  dialogs.show({ view: 'consent', closeOnBack: false });
  // True means that the key was used up, not that something closed.
  expect(dialogs.back()).toBe(true);
  expect(dialogs.layers).toHaveLength(1);

  page = 2; // a page opened from the dialog lies above it
  expect(dialogs.back()).toBe(false);
  dialogs.show({ view: 'question' });
  expect(dialogs.back()).toBe(true);
  expect(dialogs.layers.map((layer) => layer.view)).toEqual(['consent']);
});

test('a dialog closes once, whoever closes it', () => {
  const dialogs = new DialogHost(() => 1);
  let closed = 0;
  const close = dialogs.show({ view: 'loading', closeOnMask: false, onClosed: () => closed++ });
  dialogs.show({ view: 'above' });
  close();
  // The layer is no longer in the list, so this call neither counts again nor touches the one
  // above.
  close();
  expect(closed).toBe(1);
  expect(dialogs.layers.map((layer) => layer.view)).toEqual(['above']);
});

test('a dialog ends with its page, and whoever waits for it hears of that', () => {
  let page = 1;
  const dialogs = new DialogHost(() => page);
  let closed = 0;
  dialogs.show({ view: 'menu', onClosed: () => closed++ });
  page = 2;
  dialogs.show({ view: 'loading' });
  dialogs.keepOnly([2]);
  expect(closed).toBe(1);
  expect(dialogs.layers.map((layer) => layer.view)).toEqual(['loading']);
});

// 'b' drops 'a', and 'c' joins it: b, c. The second 'b' drops 'c' as no warning and the old 'b' as
// the same text, which leaves one.
test('a toast takes the place of the last one, but not of one that tells of a failure', () => {
  const dialogs = new DialogHost(() => 1);
  const texts = () => dialogs.toasts.map(({ text }) => text);
  dialogs.showToast('a');
  dialogs.showToast('b', 'warning');
  dialogs.showToast('c');
  dialogs.showToast('b', 'warning');
  expect(texts()).toEqual(['b']);
  dialogs.showToast('d');
  expect(texts()).toEqual(['b', 'd']);
});
