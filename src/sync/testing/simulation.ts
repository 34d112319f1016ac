import { LastWords } from './last-words';
import { type Phones, startPhones } from './phones';
import { PhonesInUse } from './phones-in-use';
import { SHARE, Shelves } from './shelves';
import { differences, isFilmMissing, type ShownThings, shownOn } from './shown-things';
import { type Trouble, troubles } from './troubles';
import { UnderWay } from './under-way';
import { letDayPass, openExplorer, openShareForm, refresh } from './user-pages';
import { NEVER, steps, type User, type Want } from './user-steps';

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
  readonly #inUse: PhonesInUse;
  readonly #shelves: Shelves;
  readonly #wishes = new LastWords();
  readonly #moves: Move[] = [];

  constructor(
    private readonly days: Days,
    private readonly phones: Phones,
    private readonly underWay: UnderWay,
  ) {
    this.#inUse = new PhonesInUse(phones, underWay);
    this.#shelves = new Shelves(phones);
  }

  async run(plan: Plan): Promise<Outcome> {
    await this.#setUp();
    const moves = this.#moves;
    const possible = (phone: number) => this.#possible(phone);
    try {
      for (let move = await plan(possible); move; move = await plan(possible)) {
        moves.push(move);
        const faults = await this.#take(move);
        if (faults.length > 0) return { moves, faults };
      }
      return { moves, faults: await this.#compare() };
    } catch (error) {
      return { moves, faults: [error instanceof Error ? `${error.stack}` : String(error)] };
    }
  }

  /** The first phone has all sources, and the others know of them. */
  async #setUp(): Promise<void> {
    for (const _ of PHONES) await this.#inUse.add(this.#shelves.nas);
    await this.#inUse.use(0, async (phone) => {
      for (const type of ['115', 'baidu'] as const) await phone.signIn(type);
      const form = await openShareForm(phone, null);
      form.change({ ip: 'nas', username: 'anna', password: 'pw', sharePath: SHARE });
      await form.submit();
      const [share] = await phone.repository.getAllSmbConnections();
      await this.#shelves.fill(share!.id!);
      const confirm = await openExplorer(phone, this.#shelves, '115://音乐', 'import music');
      await confirm();
    });
    for (const phone of PHONES) await this.#inUse.reopen(phone);
    for (const entry of this.#shelves.entries) this.#wishes.say(0, `folder ${entry}`, NEVER);
    for (const [key, name] of this.#shelves.titles) {
      for (const kind of ['kept', 'heart', 'position'])
        this.#wishes.say(0, `${kind} ${key}`, false);
      this.#wishes.say(0, `title ${key}`, name);
    }
  }

  #userOf(phone: number, count: number): User {
    return {
      phone: this.#inUse.get(phone),
      shelves: this.#shelves,
      wishes: this.#wishes,
      count,
      want: () => {},
      reopen: () => this.#open(phone),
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
    const { take, isOfAllPhones } = steps[step]!;
    const met = trouble === null ? null : troubles[trouble]!;
    const wants: Want[] = [];
    const user: User = {
      ...this.#userOf(phone, number),
      want: (...some) => void wants.push(...some),
      reopen: () => this.#open(phone, !met?.isOfBackend),
    };
    const act = () => take(user, choice);
    const before = await shownOn(user.phone);
    if (met) await this.#during(met, phone, act);
    else await this.#inUse.use(phone, act);

    const undone = await this.#hear(phone, wants, met, before);
    if (!met) return undone.map((thing) => `${thing} is not as he wants it on phone ${phone + 1}`);
    if (!met.leavesDoubt) return [];
    if (isOfAllPhones) for (const want of wants) this.#wishes.sayPerhaps(...want);
    else for (const thing of undone) this.#wishes.leaveOpen(thing);
    return [];
  }

  async #during({ begin, end }: Trouble, phone: number, act: () => Promise<void>): Promise<void> {
    const { phones, underWay } = this;
    const { nas } = this.#inUse;
    const world = { phones, underWay, nas, shelves: this.#shelves, used: this.#inUse.get(phone) };
    await begin(world);
    // A page says that it did not work.
    await this.#inUse.use(phone, () => act().catch(() => {}));
    await end(world);
    if (this.#inUse.get(phone).session.closed) await this.#inUse.reopen(phone);
  }

  /**
   * What the phone shows was done; without the backend, only what has changed there. The rest the user
   * has seen to fail, and it is answered.
   */
  async #hear(
    phone: number,
    wants: readonly Want[],
    met: Trouble | null,
    before: ShownThings,
  ): Promise<string[]> {
    const shown = await shownOn(this.#inUse.get(phone));
    const isOfBackend = met?.isOfBackend ?? false;
    const undone: string[] = [];
    for (const [thing, value] of wants) {
      const isShownOn = (things: ShownThings) => (things.get(thing) ?? false) === value;
      if (thing.startsWith('folder ')) {
        // Nobody sees whether a folder was chosen, but without the backend none can be removed.
        const isClear = !met || (isOfBackend && value === true && !met.leavesDoubt);
        if (isClear) this.#wishes.say(phone, thing, value, !isOfBackend);
        else this.#wishes.leaveOpen(thing);
      } else if (isShownOn(shown) && !(isOfBackend && isShownOn(before))) {
        this.#wishes.say(phone, thing, value, !isOfBackend);
        // What was removed elsewhere meanwhile cannot be corrected any more, and the page says so.
      } else if (!isFilmMissing(thing, shown)) undone.push(thing);
    }
    return undone;
  }

  async #open(phone: number, isBackendWell = true): Promise<void> {
    await this.#inUse.reopen(phone);
    if (isBackendWell) this.#wishes.tellAll(phone);
  }

  /**
   * The user opens each phone; on the next day he looks for new and gone films on the one that he used
   * last, and opens all for what it has found.
   */
  async #compare(): Promise<string[]> {
    const last = this.#moves.at(-1)?.phone ?? 0;
    await this.#openAll();
    letDayPass(this.#inUse.get(last));
    await this.#open(last);
    await this.#inUse.use(last, refresh);
    await this.#openAll();
    await this.#openAll();
    return differences(await Promise.all(this.#inUse.all.map(shownOn)), this.#wishes);
  }

  async #openAll(): Promise<void> {
    for (const phone of PHONES) {
      if (this.days === 'good') letDayPass(this.#inUse.get(phone));
      await this.#open(phone);
    }
  }
}
