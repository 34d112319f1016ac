/*
 * Plays moves of a user on several phones and expects the simulation to report no faults. One part
 * makes up the moves from seeds, so that a failing run can be had again by its number; the other
 * plays short written stories. Both go through simulate(), and a failing seed is shrunk before its
 * moves are printed.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { again, byChance, fromText, shrink, toText } from './testing/plans';
import { type Days, simulate } from './testing/simulation';

/**
 * Others: `SEEDS=1-200 npx vitest run src/sync/simulation.test.ts`. A run that fails is made
 * shorter, which takes a minute or two, and says what the user did.
 */
const { SEEDS = '1-5', DAYS = 'bad', MOVES = '40' } = process.env;
/**
 * The cast checks nothing: DAYS has to be a name that Days knows.
 */
const days = DAYS as Days;
/**
 * "1-5" gives the seeds 1 to 5, both ends included; "7" alone gives just seed 7, as last falls
 * back on first.
 */
const [first = 1, last = first] = SEEDS.split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);

beforeEach(() => {
  for (const method of ['log', 'error', 'warn', 'debug', 'info'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {});
  }
  vi.spyOn(dialogHost, 'showToast').mockImplementation(() => {});
});

// The limit of 1,000,000 ms, almost 17 minutes, has to cover the shrinking too, which runs inside
// the same test.
test.each(seeds)(
  'what the user did is the same on all phones, seed %i',
  async (seed) => {
    const outcome = await simulate(byChance(seed, Number(MOVES), days), days);
    if (outcome.faults.length === 0) return;
    const { moves, faults } = await shrink(outcome, days);
    expect.fail([`Seed ${seed}, ${days} days`, ...moves.map(toText), ...faults].join('\n'));
  },
  1_000_000,
);

test.each([
  [
    'a film that was removed after its folder was chosen again stays out',
    `1. phone 3 removes in the explorer: baidu://片库
     2. phone 1 imports: baidu://片库/老片
     3. phone 1 removes the title of: baidu://片库/老片/神女 (1934).mkv
     4. phone 2 refreshes: all sources`,
  ],
  [
    'a phone that stayed open imports what was removed elsewhere',
    `1. phone 2 imports: baidu://片库
     2. phone 1 removes in the explorer: baidu://片库/雾港来信
     3. phone 2 imports: baidu://片库/雾港来信/第一季`,
  ],
  [
    'a phone that stayed open brings nothing back by a correction',
    `1. phone 2 imports: baidu://片库/雾港来信/第一季
     2. phone 3 opens the app: again
     3. phone 3 removes the title of: baidu://片库/雾港来信/第一季
     4. phone 2 corrects the title of: baidu://片库/雾港来信/第一季`,
  ],
  [
    'a phone that stayed open corrects all seasons that it shows',
    `1. phone 3 imports: baidu://片库/雾港来信/第一季
     2. phone 3 imports: 115://片库/雾港来信/第一季
     3. phone 1 opens the app: again
     4. phone 2 opens the app: again
     5. phone 1 removes the title of: 115://片库/雾港来信/第一季
     6. phone 1 imports: baidu://片库/雾港来信
     7. phone 1 corrects the title of: baidu://片库/雾港来信/第一季
     8. phone 2 corrects the title of: baidu://片库/雾港来信/第一季`,
  ],
])('%s', async (_, story) => {
  const moves = story.split('\n').map(fromText);
  // The moves are compared as well, so a story passes only if it was played as written. The days
  // are "bad" here whatever DAYS says.
  expect(await simulate(again(moves), 'bad')).toEqual({ moves, faults: [] });
});
