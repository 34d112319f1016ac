import { FewAtATime } from '../../base/few-at-a-time';
import { answerOf, isCancelled } from '../../base/http/http-client';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import {
  type AccountPlace,
  type Changes,
  keptChanges,
  keyOf,
  type Subject,
  type Waiting,
} from './waiting-changes';

/**
 * Sends one change. Answers what the server said, or whether it has taken it. `secret` is what `put`
 * was given for the first try.
 */
type Sender<S extends Subject> = (waiting: Waiting<S>, secret?: unknown) => Promise<unknown>;
export type Senders = { [S in Subject]?: Sender<S> };

export interface OutboxServices {
  readonly senders: Senders;
  /** When the user's devices last played these files, as far as the server knows. */
  lastPlayed(paths: ReadonlySet<string>): Promise<ReadonlyMap<string, number>>;
  log(line: string): void;
  now(): number;
}

/**
 * Does here what the user's other devices have removed, of his sources and at these. Answers whether
 * all of it was heard.
 */
type HearRemovals = (places: readonly AccountPlace[]) => Promise<boolean>;

type Outcome = 'taken' | 'refused' | 'dropped' | 'no answer';

/** What was left goes out in lanes: what has to ask the server first holds up nothing else. */
const LANES = ['at once', 'positions', 'after removals'] as const;
type Lane = (typeof LANES)[number];

/** Who likes a whole album tells of each song: of an artist's, there may be thousands. */
const AT_ONCE = 6;
/** Many more, written down in one turn, would stop the page for a moment. */
const KEPT_AT_ONCE = 50;
const MOST_REFUSALS = 10;
/** After these another try may bring another answer; after the others from 400 to 499 it cannot. */
const PASSING = [401, 403, 408, 429];

/**
 * What the user has changed here and the account's server may not know yet. A change is sent at once
 * and waits until the server has taken it. Meanwhile it counts for more than what the server lists.
 *
 * It belongs to the owner of the data on this phone: what was left goes out only while he is logged in.
 */
export class Outbox {
  /** One for each thing: the newest change of it counts. */
  readonly #waiting = new Map<string, Waiting>();
  /** Of those: what was tried in vain, or is left from an earlier start. */
  readonly #left = new Set<string>();
  readonly #underWay = new Map<string, Promise<Outcome>>();
  /** A list that was asked for earlier does not know that the server has taken these. */
  readonly #taken = new Map<string, { readonly waiting: Waiting; readonly takenAt: number }>();
  /** A refusal counts once for each start. */
  readonly #refused = new Set<string>();
  readonly #secrets = new WeakMap<Waiting, unknown>();
  readonly #line = new FewAtATime(AT_ONCE);
  readonly #keeping = new FewAtATime(KEPT_AT_ONCE);
  /** How often the server did not answer: those that stood in line then need not ask it. */
  #silences = 0;
  #reading: Promise<void> | null = null;
  readonly #rounds = new Map<Lane, Promise<void>>();
  #isOpen = false;
  #hearRemovals: HearRemovals | null = null;

  constructor(private readonly services: OutboxServices) {}

  /** For changes of which only a higher floor can tell. */
  sendBy<S extends Subject>(subject: S, sender: Sender<S>): void {
    (this.services.senders as { [T in Subject]?: Sender<S> })[subject] = sender;
  }

  /**
   * Corrected titles and edited sources that were left would bring back what was removed since: they
   * wait for this, and it is asked before each try. Ends with their first try, and never fails.
   */
  hearRemovalsBy(hear: HearRemovals): Promise<void> {
    this.#hearRemovals = hear;
    return this.#retry(['after removals']);
  }

  /**
   * Counts from now on; nobody waits for what the server says of it. `secret` is kept nowhere: only the
   * first try has it.
   */
  put<S extends Subject>(subject: S, name: string, change: Changes[S], secret?: unknown): void {
    inBackground(this.tell(subject, name, change, secret));
  }

  /** The same for who waits for the first try: answers whether the server has taken it. */
  async tell<S extends Subject>(
    subject: S,
    name: string,
    change: Changes[S],
    secret?: unknown,
  ): Promise<boolean> {
    const waiting = this.#add(subject, name, change);
    this.#left.delete(keyOf(waiting));
    if (secret !== undefined) this.#secrets.set(waiting, secret);
    await this.#keep(waiting);
    const outcome = await this.#send(waiting);
    if (outcome === 'taken' && this.#left.size > 0) inBackground(this.retry());
    return outcome === 'taken';
  }

  /** Counts from now on, and has no first try: it goes out with what was left. */
  async putAside<S extends Subject>(subject: S, name: string, change: Changes[S]): Promise<void> {
    const waiting = this.#add(subject, name, change);
    this.#left.add(keyOf(waiting));
    await this.#keep(waiting);
  }

  #add<S extends Subject>(subject: S, name: string, change: Changes[S]): Waiting {
    const waiting: Waiting = { subject, name, change, at: this.services.now(), refusals: 0 };
    this.#waiting.set(keyOf(waiting), waiting);
    return waiting;
  }

  /** The owner of the data is logged in: what was left may go out. */
  open(): Promise<void> {
    this.#isOpen = true;
    return this.retry();
  }

  /** At the start, when the network is back, and after a change that got through. Never fails. */
  retry(): Promise<void> {
    return this.#retry(LANES);
  }

  async #retry(lanes: readonly Lane[]): Promise<void> {
    if (!this.#isOpen) return;
    await this.#read();
    await Promise.all(lanes.map((lane) => this.#rounds.get(lane) ?? this.#beginRound(lane)));
  }

  /**
   * What counts for more than a list that the server was asked for at this time. What the server knew
   * by then is no longer of interest.
   */
  async since<S extends Subject>(subject: S, askedAt: number): Promise<Map<string, Waiting<S>>> {
    await this.#read();
    const found = new Map<string, Waiting<S>>();
    const add = (waiting: Waiting) => found.set(waiting.name, waiting as Waiting<S>);
    for (const [key, { waiting, takenAt }] of this.#taken) {
      if (waiting.subject !== subject) continue;
      if (takenAt < askedAt) this.#taken.delete(key);
      else add(waiting);
    }
    for (const waiting of this.#waiting.values()) if (waiting.subject === subject) add(waiting);
    return found;
  }

  /** The same of one thing; what the server knew by then stays of interest. */
  async latest<S extends Subject>(
    subject: S,
    name: string,
    askedAt: number,
  ): Promise<Waiting<S> | null> {
    await this.#read();
    const key = keyOf({ subject, name });
    const taken = this.#taken.get(key);
    const found =
      this.#waiting.get(key) ?? (taken && taken.takenAt >= askedAt ? taken.waiting : null);
    return found as Waiting<S> | null;
  }

  /** What waits of these goes unsent, because there is something newer. */
  async drop<S extends Subject>(
    subject: S,
    isOver: (name: string, change: Changes[S]) => boolean = () => true,
  ): Promise<void> {
    await this.#read();
    for (const [key, waiting] of [...this.#waiting]) {
      if (waiting.subject !== subject) continue;
      if (isOver(waiting.name, waiting.change as Changes[S])) await this.#forget(key);
    }
  }

  /** The data on this phone has another owner from now on. */
  async clear(): Promise<void> {
    await this.#read();
    this.#taken.clear();
    for (const key of [...this.#waiting.keys()]) await this.#forget(key);
  }

  #beginRound(lane: Lane): Promise<void> {
    const round = this.#tryLeft(lane).finally(() => this.#rounds.delete(lane));
    this.#rounds.set(lane, round);
    return round;
  }

  /** Some at once, the oldest first, until the server is silent and takes nothing any more. */
  async #tryLeft(lane: Lane): Promise<void> {
    const all = [...this.#left].flatMap((key) => this.#waiting.get(key) ?? []);
    const left = all.filter((waiting) => laneOf(waiting) === lane);
    if (left.length === 0 || !(await this.#prepare(lane, left))) return;
    left.sort((one, other) => one.at - other.at);
    const outcomes = await Promise.all(left.map((waiting) => this.#send(waiting)));
    if (!outcomes.includes('taken')) return;
    // A server that takes others will not take these with the next change either.
    for (const [index, waiting] of left.entries()) {
      if (outcomes[index] === 'refused') this.#left.delete(keyOf(waiting));
    }
    if (outcomes.includes('no answer')) await this.#tryLeft(lane);
  }

  /** Drops what other phones have overtaken. Answers whether the server could be asked about that. */
  async #prepare(lane: Lane, left: readonly Waiting[]): Promise<boolean> {
    try {
      if (lane === 'positions') await this.#dropOldPositions(left as Waiting<'position'>[]);
      if (lane !== 'after removals') return true;
      return (await this.#hearRemovals?.(left.flatMap(placeOfTitle))) ?? false;
    } catch (error) {
      this.#log(error);
      return false;
    }
  }

  async #dropOldPositions(positions: readonly Waiting<'position'>[]): Promise<void> {
    const latest = await this.services.lastPlayed(new Set(positions.map(({ name }) => name)));
    const old = positions.filter((waiting) => (latest.get(waiting.name) ?? 0) > timeOf(waiting));
    for (const waiting of old) await this.#forget(keyOf(waiting));
  }

  /** Changes of one thing reach the server in their order; one that a newer has replaced does not. */
  async #send(waiting: Waiting): Promise<Outcome> {
    const key = keyOf(waiting);
    for (let last = this.#underWay.get(key); last; last = this.#underWay.get(key)) await last;
    if (this.#waiting.get(key) !== waiting) return 'dropped';
    const silences = this.#silences;
    const sending = this.#line.run(async () =>
      silences === this.#silences ? this.#outcomeOf(waiting) : 'no answer',
    );
    this.#underWay.set(key, sending);
    const outcome = await sending;
    this.#underWay.delete(key);
    if (outcome === 'taken') this.#taken.set(key, { waiting, takenAt: this.services.now() });
    // Else a newer change has come meanwhile, and goes out by itself.
    if (this.#waiting.get(key) === waiting) await this.#settle(key, waiting, outcome);
    return outcome;
  }

  async #outcomeOf(waiting: Waiting): Promise<Outcome> {
    const send = this.services.senders[waiting.subject] as Sender<Subject> | undefined;
    if (!send) return 'refused';
    try {
      const secret = this.#secrets.get(waiting);
      this.#secrets.delete(waiting);
      return isTaken(await send(waiting, secret)) ? 'taken' : 'refused';
    } catch (error) {
      if (!isCancelled(error)) this.#log(error);
      const status = answerOf(error)?.status;
      if (status === undefined) {
        this.#silences++;
        return 'no answer';
      }
      return status >= 400 && status < 500 && !PASSING.includes(status) ? 'dropped' : 'refused';
    }
  }

  async #settle(key: string, waiting: Waiting, outcome: Outcome): Promise<void> {
    if (outcome === 'taken' || outcome === 'dropped') return this.#forget(key);
    this.#left.add(key);
    if (outcome === 'no answer' || this.#refused.has(key)) return;
    this.#refused.add(key);
    const counted = { ...waiting, refusals: waiting.refusals + 1 };
    if (counted.refusals >= MOST_REFUSALS) {
      this.services.log(`Refused at ${MOST_REFUSALS} starts, given up: ${key}`);
      return this.#forget(key);
    }
    this.#waiting.set(key, counted);
    await this.#keep(counted);
  }

  /** What was put since counts for more than what was kept before. */
  #read(): Promise<void> {
    this.#reading ??= (async () => {
      for (const [key, waiting] of await keptChanges.read()) {
        if (this.#waiting.has(key) || this.#taken.has(key)) continue;
        if (waiting) {
          this.#waiting.set(key, waiting);
          this.#left.add(key);
        } else {
          this.services.log(`Cannot be read, dropped: ${key}`);
          await this.#forget(key);
        }
      }
    })();
    return this.#reading;
  }

  /** Without it the change still goes out, only not after a restart. */
  async #keep(waiting: Waiting): Promise<void> {
    const keep = async () => {
      // Something newer may have come meanwhile, or another owner.
      if (this.#waiting.get(keyOf(waiting)) === waiting) await keptChanges.keep(waiting);
    };
    await this.#keeping.run(keep).catch((error) => this.#log(error));
  }

  async #forget(key: string): Promise<void> {
    this.#waiting.delete(key);
    this.#left.delete(key);
    await keptChanges.forget(key).catch((error) => this.#log(error));
  }

  #log(error: unknown): void {
    this.services.log(`The backend was not told: ${errorText(error)}`);
  }
}

function laneOf({ subject, change }: Waiting): Lane {
  if (subject === 'position') return 'positions';
  const isEdit = subject === 'account' && (change as Changes['account']).isEdit;
  return isEdit || subject === 'title' ? 'after removals' : 'at once';
}

function placeOfTitle({ subject, change }: Waiting): AccountPlace[] {
  if (subject !== 'title') return [];
  const { account, media } = change as Changes['title'];
  return [{ type: media.scraperType ?? '', account }];
}

const timeOf = ({ change, at }: Waiting<'position'>) => change?.watchedAt ?? at;

interface Said {
  readonly code?: number | null;
  readonly success?: boolean | null;
}

/** An answer of the backend, or the yes or no of who has read it. */
function isTaken(answer: unknown): boolean {
  if (typeof answer === 'boolean') return answer;
  const { code, success } = (answer as { data?: Said } | undefined)?.data ?? {};
  return success === true || [undefined, null, 0, 200].includes(code);
}
