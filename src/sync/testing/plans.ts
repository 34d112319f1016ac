import { Chance } from './chance';
import { type Days, type Move, type Outcome, type Plan, simulate } from './simulation';
import { troubles } from './troubles';
import { steps } from './user-steps';

/** One move in so many meets trouble. */
const TROUBLE = 3;

/** Moves of any phone and any kind. */
export function byChance(seed: number, count: number, days: Days): Plan {
  const chance = new Chance(seed);
  let left = count;
  return async (possible) => {
    if (left-- === 0) return null;
    const all = await possible(chance.below(3));
    const step = chance.oneOf([...new Set(all.map(({ step }) => step))]);
    const move = chance.oneOf(all.filter((move) => move.step === step));
    const isWell = days === 'good' || steps[step]!.isElsewhere || chance.below(TROUBLE) > 0;
    return isWell ? move : { ...move, trouble: chance.oneOf(Object.keys(troubles)) };
  };
}

/** The same moves again, as far as they are possible. */
export function again(moves: readonly Move[]): Plan {
  const left = [...moves];
  return async (possible) => {
    for (let move = left.shift(); move; move = left.shift()) {
      const { phone, step, choice } = move;
      const now = await possible(phone);
      if (now.some((other) => other.step === step && other.choice === choice)) return move;
    }
    return null;
  };
}

/** Leaves out moves, ever fewer at a time, and keeps what still fails. */
export async function shrink(failed: Outcome, days: Days): Promise<Outcome> {
  let smallest = failed;
  for (let size = failed.moves.length >> 1; size > 0; size >>= 1) {
    for (let end = smallest.moves.length; end > 0; end -= size) {
      const moves = smallest.moves.filter((_, index) => index < end - size || index >= end);
      const outcome = await simulate(again(moves), days);
      if (outcome.faults.length > 0) smallest = outcome;
    }
  }
  return smallest;
}

/** A line that `fromText` reads: what a simulation has found can be kept as a test. */
export function toText({ number, phone, step, choice, trouble }: Move): string {
  const meanwhile = trouble === null ? '' : `, while ${trouble}`;
  return `${number}. phone ${phone + 1} ${step}: ${choice}${meanwhile}`;
}

export function fromText(line: string): Move {
  const parts = /^(\d+)\. phone (\d) ([^:]+): (.*?)(?:, while (.+))?$/.exec(line.trim())!;
  const [, number, phone, step = '', choice = '', trouble = null] = parts;
  return { number: Number(number), phone: Number(phone) - 1, step, choice, trouble };
}
