import { Scope } from '../../base/scope';
import { AddShareState } from '../../my-sources/add-share/add-share-state';
import { smbForm } from '../../my-sources/add-share/share-form';
import { type ShareHost, serveShares } from '../../sources/testing/share-host';
import { LastWords } from './last-words';
import { type Phone, type Phones, startPhones } from './phones';
import { SHARE, Shelves } from './shelves';
import { differences, type ShownThings, shownOn } from './shown-things';
import { type Trouble, troubles } from './troubles';
import { UnderWay } from './under-way';
import { inExplorer, letDayPass, NEVER, refresh, steps, type User, type Want } from './user-steps';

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
    let faults: readonly string[] = [];
    try {
      for (let move = await plan(possible); move; move = await plan(possible)) {
        this.#moves.push(move);
        faults = await this.#take(move);
        if (faults.length > 0) break;
      }
      if (faults.length === 0) faults = await this.#compare();
    } catch (error) {
      faults = [error instanceof Error ? (error.stack ?? error.message) : String(error)];
    }
    return { moves: this.#moves, faults };
  }

  async #setUp(): Promise<void> {
    for (const phone of PHONES) {
      this.#opened[phone] = await this.phones.openPhone();
      this.#nas[phone] = serveShares(this.#opened[phone].host, this.#shelves.nas);
    }
    this.#shelves.nas.push(`${SHARE}/notes.txt`);
    await this.#shelves.fill(await this.#use(0, addSources));
    const shelves = this.#shelves;
    await this.#use(0, async (phone) => {
      await (await inExplorer({ phone, shelves }, '115://音乐', 'import music'))();
    });
    for (const phone of PHONES) await this.#reopen(phone);
    for (const entry of this.#shelves.entries) this.#wishes.say(0, `folder ${entry}`, NEVER);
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

  #userOf(phone: number, count: number, want = (..._: readonly Want[]) => {}): User {
    return {
      phone: this.#opened[phone]!,
      shelves: this.#shelves,
      wishes: this.#wishes,
      count,
      want,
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
    const { choices, opensFirst, take } = steps[step]!;
    if (opensFirst) {
      await this.#reopen(phone);
      // What he was about to touch may have gone on another phone.
      if (!(await choices(this.#userOf(phone, number))).includes(choice)) return [];
    }
    const wants: Want[] = [];
    const want = (...some: readonly Want[]) => void wants.push(...some);
    const act = () => take(this.#userOf(phone, number, want), choice);
    if (trouble === null) {
      await this.#use(phone, act);
      const undone = await this.#hear(phone, wants);
      return undone.map((thing) => `${thing} is not as he wants it on phone ${phone + 1}`);
    }
    const before = await shownOn(this.#opened[phone]!);
    const met = troubles[trouble]!;
    await this.#during(met, phone, act);
    const undone = await this.#hear(phone, wants, { met, before });
    if (met.leavesDoubt) for (const thing of undone) this.#wishes.leaveOpen(thing);
    return [];
  }

  async #during(
    { begin, end, isOfBackend }: Trouble,
    phone: number,
    act: () => Promise<void>,
  ): Promise<void> {
    const { phones, underWay } = this;
    const world = {
      phones,
      underWay,
      shelves: this.#shelves,
      nas: this.#nas,
      used: this.#opened[phone]!,
    };
    await begin(world);
    this.#isTold = !isOfBackend;
    // A page says that it did not work.
    await this.#use(phone, () => act().catch(() => {}));
    await end(world);
    if (this.#opened[phone]!.session.closed) await this.#reopen(phone);
    this.#isTold = true;
  }

  /**
   * What the phone shows was done; without the backend, only what has changed there. The rest the user
   * has seen to fail, and it is answered.
   */
  async #hear(
    phone: number,
    wants: readonly Want[],
    trouble?: { readonly met: Trouble; readonly before: ShownThings },
  ): Promise<string[]> {
    const shown = await shownOn(this.#opened[phone]!);
    const isOfBackend = trouble?.met.isOfBackend ?? false;
    const undone: string[] = [];
    for (const [thing, value] of wants) {
      const isShownOn = (things: ShownThings) => (things.get(thing) ?? false) === value;
      if (thing.startsWith('folder ')) {
        // Nobody sees whether a folder was chosen, and other phones are told once.
        if (trouble) this.#wishes.leaveOpen(thing);
        else this.#wishes.say(phone, thing, value);
      } else if (isShownOn(shown) && !(isOfBackend && isShownOn(trouble!.before))) {
        this.#wishes.say(phone, thing, value, !isOfBackend);
      } else undone.push(thing);
    }
    return undone;
  }

  /**
   * All servers are well, and the user opens each phone; on the next day he looks for new and gone films
   * on the one that he used last, and opens all for what it has found.
   */
  async #compare(): Promise<string[]> {
    const last = this.#moves.at(-1)?.phone ?? 0;
    await this.#openAll();
    letDayPass(this.#opened[last]!);
    await this.#reopen(last);
    await this.#use(last, async (phone) => {
      await phone.media.rescanUnknownMedia();
      await refresh(phone);
    });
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
