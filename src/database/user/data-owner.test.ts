/*
 * Checks whom the phone's data is taken to belong to as users log in and out. The real `dataOwner`
 * runs over a `MemoryHost`, while the erasing is a mock, so the tests see only whether it was
 * asked for. Logins are written as short texts, and the owner's key is read back after them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { dataOwner } from './data-owner';

const eraseForNextOwner = vi.fn(async () => {});
let host: MemoryHost;
beforeEach(() => {
  host = new MemoryHost();
  setHost(host);
  eraseForNextOwner.mockClear();
});

/** Such as "7 139": id and name, "-" where the server leaves one out. */
function userOf(text: string) {
  const [userId, userName] = text.split(' ').map((part) => (part === '-' ? null : part));
  return { userId: userId ?? null, userName: userName ?? null };
}
const logIn = (user: string) => dataOwner.claim(userOf(user), { eraseForNextOwner });

test.each<[string, string | null, string[], string | null]>([
  ['known by his id', '7', ['7 139'], '7'],
  ['known by his name', '139', ['7 139'], '139'],
  ['with a new name since', '139', ['7 139', '7 138'], '139'],
  ['without an id', null, ['7 139', '- 139'], '7'],
  ['without an id in what is kept', '7', ['- 139', '7 139'], '7'],
  ['who cannot be told', null, ['7 139', '- -'], null],
  ['with another name but no id', null, ['7 139', '- 138'], null],
  ['nobody yet', null, ['- -'], null],
])('is nobody else: %s', async (_, kept, users, key) => {
  // A kept text is read as a key with neither id nor name, so '139' meets '7 139' through the
  // name.
  if (kept) host.preferenceValues.set('data_owner', kept);
  for (const user of users) {
    expect(await dataOwner.isOtherThan(userOf(user))).toBe(false);
    await logIn(user);
  }
  expect(eraseForNextOwner).not.toHaveBeenCalled();
  // Null does not mean that the owner is forgotten: '- -' after '7 139' only marks the login
  // 'unclear'. With nobody yet, nothing is written at all.
  expect(await dataOwner.key()).toBe(key);
});

test('somebody else has another id, even if he has got the same number', async () => {
  await logIn('7 139');
  expect(await dataOwner.isOtherThan(userOf('8 139'))).toBe(true);
  // `claim` erases before it writes the new owner. When that fails, '7' stays, and the second try
  // erases again: two calls.
  eraseForNextOwner.mockRejectedValueOnce(new Error('disk'));
  await expect(logIn('8 139')).rejects.toThrow();
  expect(await dataOwner.key()).toBe('7');
  await logIn('8 139');
  expect([await dataOwner.key(), eraseForNextOwner.mock.calls.length]).toEqual(['8', 2]);
});

test('nobody speaks for him after his log-out, nor with a login that may not be his', async () => {
  await logIn('7 139');
  await dataOwner.doubt();
  expect([await dataOwner.key(), await dataOwner.hasLeft()]).toEqual([null, false]);
  await logIn('7 139');
  await dataOwner.leave();
  // Doubt after a log-out must change nothing, or `hasLeft` would fall back to false.
  await dataOwner.doubt();
  expect([await dataOwner.key(), await dataOwner.hasLeft()]).toEqual([null, true]);
  await logIn('7 139');
  expect([await dataOwner.key(), await dataOwner.hasLeft()]).toEqual(['7', false]);
});
