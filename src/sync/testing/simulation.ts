import { Scope } from '../../base/scope';
import { AddShareState } from '../../my-sources/add-share/add-share-state';
import { smbForm } from '../../my-sources/add-share/share-form';
import { serveShares } from '../../sources/testing/share-host';
import { Chance } from './chance';
import { LastWords } from './last-words';
import { type Phone, startPhones } from './phones';
import { filesOf, Shelves } from './shelves';
import { differences, shownOn } from './shown-things';
import { UnderWay } from './under-way';
import { letDayPass, steps, type User } from './user-steps';

const PHONES = 3;
const DRIVES = { '115': 'pan115ApiAddress', baidu: 'baiduApiAddress' } as const;
const SHARE = '/films';

/** One thing that the user did. */
export interface Move {
  readonly phone: number;
  readonly step: string;
  readonly choice: string;
}

/** Answers the next move; null: that was all. It may choose among what is possible now. */
export type Plan = (possible: (phone: number) => Promise<readonly Move[]>) => Promise<Move | null>;

export interface Outcome {
  readonly moves: readonly Move[];
  /** What is not as the user left it, or not the same on all phones. */
  readonly faults: readonly string[];
}

/** Three phones of one user, and what they show after all that he does with them. */
export async function simulate(plan: Plan): Promise<Outcome> {
  const underWay = new UnderWay();
  const phones = await startPhones({ http: underWay.http });
  const opened: Phone[] = [];
  const wishes = new LastWords();
  const moves: Move[] = [];
  const nas = filesOf('samba').map((path) => `${SHARE}/${path}`);

  const onPhone = async <T>(number: number, work: (phone: Phone) => Promise<T>): Promise<T> => {
    const phone = opened[number]!;
    phone.use();
    const result = await work(phone);
    await underWay.end();
    return result;
  };
  const reopen = async (number: number) => {
    const last = opened[number]!;
    last.session.close();
    await underWay.end();
    opened[number] = await phones.openPhone(last);
    await onPhone(number, (phone) => phone.start());
  };

  try {
    for (const [type, setting] of Object.entries(DRIVES)) {
      await phones.addFiles(setting, filesOf(type as keyof typeof DRIVES));
    }
    for (let number = 0; number < PHONES; number++) {
      opened.push(await phones.openPhone());
      serveShares(opened[number]!.host, nas);
    }
    const connectionId = await onPhone(0, addSources);
    for (let number = 0; number < PHONES; number++) await reopen(number);
    const shelves = new Shelves([
      { type: '115', connectionId: '', root: '115:/' },
      { type: 'baidu', connectionId: '', root: 'baidu:/' },
      { type: 'samba', connectionId, root: `samba://${connectionId}${SHARE}` },
    ]);
    for (const { key, name } of shelves.titles) {
      for (const about of ['kept', 'heart', 'position']) wishes.say(0, `${about} ${key}`, false);
      wishes.say(0, `title ${key}`, name);
    }

    const userOf = (number: number): User => ({
      phone: opened[number]!,
      shelves,
      count: moves.length + 1,
      say: (thing, value) => wishes.say(number, thing, value),
      wishes,
      reopen: () => reopen(number),
    });
    const possible = async (number: number) => {
      opened[number]!.use();
      const found: Move[] = [];
      for (const [step, { choices }] of Object.entries(steps)) {
        for (const choice of await choices(userOf(number)))
          found.push({ phone: number, step, choice });
      }
      return found;
    };
    for (let move = await plan(possible); move; move = await plan(possible)) {
      moves.push(move);
      const { phone, step, choice } = move;
      await onPhone(phone, () => steps[step]!.take(userOf(phone), choice));
    }

    for (let round = 0; round < 2; round++) {
      for (const phone of opened) letDayPass(phone);
      for (let number = 0; number < PHONES; number++) await reopen(number);
    }
    const titles = new Set(shelves.titles.map(({ key }) => `kept ${key}`));
    const expected = [...wishes.expected()].filter(
      ([thing]) => !thing.startsWith('kept ') || titles.has(thing),
    );
    const shown = await Promise.all(opened.map(shownOn));
    return { moves, faults: differences(shown, new Map(expected)) };
  } finally {
    for (const phone of opened) phone.session.close();
    await phones.close();
    underWay.close();
  }
}

/** Logs in to the drives and adds the share, whose connection it answers. */
async function addSources(phone: Phone): Promise<string> {
  for (const type of ['115', 'baidu'] as const) await phone.signIn(type);
  const page = new Scope();
  const args = { isEdit: false, connectionId: null, contentType: 'video' } as const;
  const form = new AddShareState(smbForm, phone, { args, scope: page, close: () => page.close() });
  form.change({ ip: 'nas', username: 'anna', password: 'pw', sharePath: SHARE });
  await form.submit();
  return (await phone.repository.getAllSmbConnections())[0]!.id!;
}

/** So many moves, each of any phone and of any kind. */
export function byChance(seed: number, count: number): Plan {
  const chance = new Chance(seed);
  let left = count;
  return async (possible) => {
    if (left-- === 0) return null;
    const moves = await possible(chance.below(PHONES));
    const step = chance.oneOf([...new Set(moves.map(({ step }) => step))]);
    return chance.oneOf(moves.filter((move) => move.step === step));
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

/** Leaves out what does not matter, and keeps what still fails. */
export async function shrink(failed: Outcome): Promise<Outcome> {
  let smallest = failed;
  for (
    let size = Math.ceil(failed.moves.length / 2);
    size > 0;
    size = size > 1 ? Math.ceil(size / 2) : 0
  ) {
    for (let end = smallest.moves.length; end > 0; end -= size) {
      const moves = smallest.moves.filter((_, index) => index < end - size || index >= end);
      const outcome = await simulate(again(moves));
      if (outcome.faults.length > 0) smallest = outcome;
    }
  }
  return smallest;
}
