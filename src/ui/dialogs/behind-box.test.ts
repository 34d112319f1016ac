/*
 * Checks both kinds of box against the app's one `dialogHost`: a question can be left at any time,
 * a change only ends by itself. The layers are shared by the tests, so they are emptied before
 * each.
 */
import { beforeEach, expect, test } from 'vitest';
import { askBehindBox, behindBox } from './behind-box';
import { dialogHost } from './dialog-host';

beforeEach(() => {
  dialogHost.layers = [];
});

test('a question is called off by whoever leaves its box, and a late failure is not heard', async () => {
  let signal: AbortSignal | undefined;
  let fail = (_error: Error) => {};
  const asked = askBehindBox('正在连接...', (given) => {
    signal = given;
    return new Promise<string>((_, reject) => {
      fail = reject;
    });
  });
  // Closing the box aborts the signal in the same call, so both are true before anything is
  // awaited.
  expect([dialogHost.back(), signal!.aborted]).toEqual([true, true]);
  // The race already has its null, and it still handles this rejection, so nothing is thrown
  // anywhere.
  fail(new Error('called off'));
  expect([await asked, dialogHost.layers]).toEqual([null, []]);

  const tapped = askBehindBox(null, () => new Promise<string>(() => {}));
  dialogHost.tapMask(dialogHost.layers[0]!);
  expect(await tapped).toBeNull();
  expect(await askBehindBox(null, async () => 'answer')).toBe('answer');
  await expect(askBehindBox(null, () => Promise.reject(new Error('no')))).rejects.toThrow('no');
  expect(dialogHost.layers).toEqual([]);
});

test('nobody leaves a change half done', async () => {
  let finish = (_rows: number) => {};
  const removed = behindBox(
    null,
    () =>
      new Promise<number>((resolve) => {
        finish = resolve;
      }),
  );
  dialogHost.tapMask(dialogHost.layers[0]!);
  // The back key counts as used, yet the layer stays: true with 1 layer left.
  expect([dialogHost.back(), dialogHost.layers.length]).toEqual([true, 1]);
  finish(3);
  expect([await removed, dialogHost.layers]).toEqual([3, []]);
});
