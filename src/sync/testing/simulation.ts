import { Scope } from '../../base/scope';
import { AddShareState } from '../../my-sources/add-share/add-share-state';
import { smbForm } from '../../my-sources/add-share/share-form';
import { type ShareHost, serveShares } from '../../sources/testing/share-host';
import { LastWords } from './last-words';
import { type Phone, type Phones, startPhones } from './phones';
import { SHARE, Shelves } from './shelves';
import { differences, shownOn } from './shown-things';
import { troubles } from './troubles';
import { UnderWay } from './under-way';
import { letDayPass, refresh, steps, type User, type Wants } from './user-steps';

const PHONES = [0, 1, 2];

/**
 * On good days all servers are well, no new films arrive, and each day ends before a phone is opened
 * again.
 */
export type Days = 'good' | 'bad';

/** One thing that the user does. */
export interface Move {
  readonly number: number;
  readonly phone: number;
  readonly step: string;
  readonly choice: string;
  /** What is wrong meanwhile. */
  readonly trouble: string | null;
}

/** Answers the next move, of those that are possible now; null: that was all. */
export type Plan = (possible: (phone: number) => Promise<readonly Move[]>) => Promise<Move | null>;

export interface Outcome {
  readonly moves: readonly Move[];
  /** What is not as the user left it, or not the same on all phones. */
  readonly faults: readonly string[];
}

/** Three phones of one user, and what they show after all that he does with them. */
export async function simulate(plan: Plan, days: Days): Promise<Outcome> {
  const underWay = new UnderWay();
  try {
    const phones = await startPhones({ http: underWay.http });
    try {
      return await new Simulation(days, phones, underWay).run(plan);
    } finally {
      await underWay.end();
      await phones.close();
    }
  } finally {
    underWay.close();
  }
}

class Simulation {
  readonly #opened: Phone[] = [];
  readonly #nas: ShareHost[] = [];
  readonly #wishes = new LastWords();
  readonly #shelves: Shelves;
  readonly #moves: Move[] = [];

  /** The backend is well. */
  #isTold = true;

  constructor(
    readonly days: Days,
    readonly phones: Phones,
    readonly underWay: UnderWay,
  ) {
    this.#shelves = new Shelves(phones);
  }

  async run(plan: Plan): Promise<Outcome> {
    await this.#setUp();
    const possible = (phone: number) => this.#possible(phone);
    for (let move = await plan(possible); move; move = await plan(possible)) {
      this.#moves.push(move);
      const faults = await this.#take(move);
      if (faults.length > 0) return { moves: this.#moves, faults };
    }
    return { moves: this.#moves, faults: await this.#compare() };
  }

  async #setUp(): Promise<void> {
    for (const phone of PHONES) {
      this.#opened[phone] = await this.phones.openPhone();
      this.#nas[phone] = serveShares(this.#opened[phone].host, this.#shelves.nas);
    }
    this.#shelves.nas.push(`${SHARE}/notes.txt`);
    await this.#shelves.fill(await this.#use(0, addSources));
    for (const phone of PHONES) await this.#reopen(phone);
    for (const [key, name] of this.#shelves.titles) {
      for (const about of ['kept', 'heart', 'position'])
        this.#wishes.say(0, `${about} ${key}`, false);
      this.#wishes.say(0, `title ${key}`, name);
    }
  }

  /** The others rest meanwhile. */
  async #use<T>(phone: number, work: (phone: Phone) => Promise<T>): Promise<T> {
    const used = this.#opened[phone]!;
    used.use();
    const result = await work(used);
    await this.underWay.end();
    return result;
  }

  async #reopen(phone: number): Promise<void> {
    const last = this.#opened[phone]!;
    last.session.close();
    await this.underWay.end();
    this.#opened[phone] = await this.phones.openPhone(last);
    await this.#use(phone, (opened) => opened.start());
    if (this.#isTold) this.#wishes.tellAll(phone);
  }

  #userOf(phone: number, count: number): User {
    return {
      phone: this.#opened[phone]!,
      shelves: this.#shelves,
      wishes: this.#wishes,
      count,
      reopen: () => this.#reopen(phone),
    };
  }

  async #possible(phone: number): Promise<readonly Move[]> {
    const number = this.#moves.length + 1;
    const found: Move[] = [];
    for (const [step, { choices, isForBadDays }] of Object.entries(steps)) {
      if (isForBadDays && this.days === 'good') continue;
      for (const choice of await choices(this.#userOf(phone, number))) {
        found.push({ number, phone, step, choice, trouble: null });
      }
    }
    return found;
  }

  /** Answers what was not done although all servers were well. */
  async #take({ number, phone, step, choice, trouble }: Move): Promise<string[]> {
    const { opensFirst, take } = steps[step]!;
    if (opensFirst) await this.#reopen(phone);
    const act = () => take(this.#userOf(phone, number), choice);
    if (trouble === null) return this.#hear(phone, await this.#use(phone, act));
    const { begin, end, isOfBackend } = troubles[trouble]!;
    const world = { ...this, shelves: this.#shelves, nas: this.#nas };
    await begin(world);
    this.#isTold = !isOfBackend;
    // A page says that it did not work.
    const wants = await this.#use(phone, () => act().catch(() => []));
    await this.#hear(phone, wants);
    await end(world);
    this.#isTold = true;
    return [];
  }

  /** What the phone shows was done. The rest the user has seen to fail, and it is answered. */
  async #hear(phone: number, wants: Wants): Promise<string[]> {
    const shown = await shownOn(this.#opened[phone]!);
    return wants.flatMap(([thing, value]) => {
      if (!thing.startsWith('folder ') && (shown.get(thing) ?? false) !== value) {
        return `${thing} is not ${value} on phone ${phone + 1}`;
      }
      // Which folders he chose is told once: whether other phones find new films there is open.
      if (thing.startsWith('folder ') && !this.#isTold) this.#wishes.leaveOpen(thing);
      else this.#wishes.say(phone, thing, value, this.#isTold);
      return [];
    });
  }

  /** All servers are well, and the user opens each phone, and again for what the others brought. */
  async #compare(): Promise<string[]> {
    await this.#openAll();
    await this.#use(this.#moves.at(-1)?.phone ?? 0, refresh);
    await this.#openAll();
    await this.#openAll();
    return differences(await Promise.all(this.#opened.map(shownOn)), this.#wishes);
  }

  async #openAll(): Promise<void> {
    for (const phone of PHONES) {
      if (this.days === 'good') letDayPass(this.#opened[phone]!);
      await this.#reopen(phone);
    }
  }
}

/** Logs in to the drives and adds the share, whose connection it answers. */
async function addSources(phone: Phone): Promise<string> {
  for (const type of ['115', 'baidu'] as const) await phone.signIn(type);
  const scope = new Scope();
  const args = { isEdit: false, connectionId: null, contentType: 'video' } as const;
  const form = new AddShareState(smbForm, phone, { args, scope, close: () => scope.close() });
  form.change({ ip: 'nas', username: 'anna', password: 'pw', sharePath: SHARE });
  await form.submit();
  return (await phone.repository.getAllSmbConnections())[0]!.id!;
}
