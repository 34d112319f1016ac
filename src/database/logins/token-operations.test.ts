/*
 * Runs the login operations against an in-memory database, with a clock set by the test where time
 * matters.
 */
import { expect, it } from 'vitest';
import { openMemoryDatabase } from '../testing/open-memory-database';

const YEAR = 365 * 86_400_000;

it('sees a new login at once, also when nobody waited for the save', async () => {
  const { repository } = await openMemoryDatabase({ now: () => 5 });
  await repository.save115Token('old', 'r1', 10);
  // Not awaited on purpose: the read below has to start while this save is still pending.
  const saving = repository.save115Token('new', 'r2', 20);
  const read = repository.get115Token();
  expect(await read).toEqual({
    id: 1,
    accessToken: 'new',
    refreshToken: 'r2',
    expiresIn: 20,
    updateTime: 5,
  });
  await saving;

  await repository.saveToken('a', 'b', 1);
  await repository.saveToken('c', 'd', 2);
  expect(await repository.getToken()).toEqual({
    id: 1,
    accessToken: 'c',
    refreshToken: 'd',
    expiresIn: 2,
  });
});

it('keeps the old login when the new one cannot be stored', async () => {
  const { repository } = await openMemoryDatabase();
  await repository.saveAliyunToken('old', 'r', 10);
  // Null breaks the not-null access token. The old login must outlast the failed replacement.
  await expect(repository.saveAliyunToken(null as never, 'r', 10)).rejects.toThrow();
  expect((await repository.getAliyunToken())?.accessToken).toBe('old');
});

it('forgets a drive’s login after a year, but not those without an age limit', async () => {
  let time = 1000;
  const { repository, lines } = await openMemoryDatabase({ now: () => time });
  await repository.save123Token('a', 'b', 1);
  await repository.saveBaiduToken('a', 'b', 1);
  // Saved at 1000 and read at 1000 + YEAR - 1, the login is one millisecond short of a year and
  // still valid.
  time += YEAR - 1;
  expect(await repository.get123Token()).not.toBeNull();
  // Now its age is exactly YEAR, which already counts as expired.
  time += 1;
  expect(await repository.get123Token()).toBeNull();
  // The second read also gives null, yet the log holds one line: the expiry is handled once.
  expect(await repository.get123Token()).toBeNull();
  expect(lines).toEqual(['123 refresh token has expired, deleting from database']);
  expect(await repository.getBaiduToken()).not.toBeNull();
});
