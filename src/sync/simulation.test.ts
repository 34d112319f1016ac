import { beforeEach, expect, test, vi } from 'vitest';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { byChance, shrink } from './testing/plans';
import { type Outcome, simulate } from './testing/simulation';

beforeEach(() => {
  for (const method of ['log', 'error', 'warn', 'debug', 'info'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {});
  }
  vi.spyOn(dialogHost, 'showToast').mockImplementation(() => {});
});

const { SEEDS = '1-3', MOVES = '40', DAYS = 'good' } = process.env;
const days = DAYS as 'good';
const [first = 1, last = first] = SEEDS.split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);

test.each(seeds)(
  'seed %i',
  async (seed) => {
    let outcome = await simulate(byChance(seed, Number(MOVES), days), days);
    if (outcome.faults.length > 0) {
      outcome = await shrink(outcome, days);
      process.stdout.write(`seed ${seed}\n${textOf(outcome)}\n\n`);
    }
    expect(outcome.faults).toEqual([]);
  },
  600_000,
);

function textOf({ moves, faults }: Outcome): string {
  const lines = moves.map(
    ({ phone, step, choice, trouble }) =>
      `phone ${phone + 1} ${step} ${choice}${trouble ? `, while ${trouble}` : ''}`,
  );
  return [...lines, ...faults.map((fault) => `=> ${fault}`)]
    .join('\n')
    .replace(/samba:..\w+/g, 'samba:/');
}
