/*
 * Feeds `awake` from a stream in memory with a limit of 50 ms: time that passes between two
 * `next()` calls does not count, but waiting in vain inside one ends the film.
 */
import { PassThrough } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { awake } from './awake';

test('a film ends when its server falls silent, but not when somebody pauses it', async () => {
  const limit = 50;
  const body = new PassThrough();
  const pieces = awake(body, limit);
  body.write('begin');
  expect(`${(await pieces.next()).value}`).toBe('begin');
  body.write('more');
  // Nobody asks during these 150 ms, so no limit runs, and the piece stays in the stream.
  await sleep(3 * limit);
  expect(`${(await pieces.next()).value}`).toBe('more');
  await expect(pieces.next()).rejects.toMatchObject({ code: 'timeout' });
  expect(body.destroyed).toBe(true);
});
