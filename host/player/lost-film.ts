import { setTimeout as sleep } from 'node:timers/promises';
import type { ZelMediaDetailInfo } from '../../src/database/library/zel-media-detail-info';
import { HostError } from '../../src/host/host';
import { refusalReason } from './decoders';
import type { FilmControls } from './film-controls';
import type { MediaAddress } from './media-source';

/** What breaks off at one place again and again is not mended by another try. */
const MOST_CUTS = 3;

/** So long it tries to begin: somebody has just tapped it. In milliseconds. */
const AT_FIRST = 3000;

/** Between two tries, in milliseconds. */
const FIRST_PAUSE = 1000;
const LONGEST_PAUSE = 4000;

interface Film {
  readonly controls: Pick<FilmControls, 'lastAddress' | 'renew'>;
  /** Aborted when nobody waits for it any more. */
  readonly signal: AbortSignal;
  /** So long the player tries by itself to go on, in milliseconds. */
  readonly patience: number;
  hasBegun(): boolean;
  /** Why it cannot be read at an address now; null: it can. */
  findProblem(address: MediaAddress): Promise<HostError | null>;
  /** What is in it. */
  look(address: MediaAddress): Promise<ZelMediaDetailInfo | HostError>;
  /** Plays it from where it stands. */
  load(address: MediaAddress): Promise<void>;
  tell(method: string, args: object): Promise<void>;
}

/** Brings a film back whose server has gone, or says why it does not play. */
export class LostFilm {
  /** What the app has told the user since it was asked for the address. */
  reason: string | null = null;
  /** Where it broke off last, and how often it did so there. */
  #cut = { position: 0, times: 0 };

  constructor(private readonly film: Film) {}

  /** The browser does not go on. `isCut`: it was reading the film when that broke off. */
  async meetFailure({ isCut, position }: { isCut: boolean; position: number }): Promise<void> {
    const { controls, findProblem, look, tell } = this.film;
    const address = controls.lastAddress;
    if (!isCut && address && !(await findProblem(address))) {
      return tell('refuse', { text: refusalReason(await look(address)) });
    }
    const isSamePlace = Math.abs(position - this.#cut.position) < 1000;
    this.#cut = { position, times: isSamePlace ? this.#cut.times + 1 : 1 };
    if (this.#cut.times > MOST_CUTS) return this.refuse(new HostError('unreachable'));
    await this.recover(address);
  }

  /** Goes on as soon as it can be read again. Without an address the app is asked for one first. */
  async recover(address: MediaAddress | null = null): Promise<void> {
    const { hasBegun, load, tell } = this.film;
    this.reason = null;
    await tell('lost', { text: hasBegun() ? '连接已断开，正在重试' : '正在连接' });
    try {
      await load(await this.#findAgain(address));
    } catch (error) {
      await this.refuse(error);
    }
  }

  /** Nothing plays. The user reads why, and may try again. */
  async refuse(error: unknown): Promise<void> {
    const { signal, hasBegun, tell } = this.film;
    if (signal.aborted) return;
    const { code, message } = error as HostError;
    let text = `播放失败：${message}`;
    if (code === 'no address') text = this.reason ?? '没有可播放的地址';
    if (isSilent(code)) text = hasBegun() ? '连接已断开' : '无法连接服务器';
    await tell('refuse', { text, canRetry: code !== 'unreadable' });
  }

  /** Fails with what is in the way. An address that the server refuses has ended, and is renewed. */
  async #findAgain(last: MediaAddress | null): Promise<MediaAddress> {
    const { controls, findProblem, signal, patience, hasBegun } = this.film;
    const until = performance.now() + (hasBegun() ? patience : Math.min(patience, AT_FIRST));
    let address = last ?? (await controls.renew());
    let isNew = last === null;
    for (let pause = FIRST_PAUSE; ; pause = Math.min(2 * pause, LONGEST_PAUSE)) {
      if (!address) throw new HostError('no address');
      const problem = await findProblem(address);
      if (!problem) return address;
      if (problem.code === 'refused' && !isNew) {
        address = await controls.renew();
        isNew = true;
        continue;
      }
      // A server with troubles of its own may come back as well.
      const mayPass = isSilent(problem.code) || problem.code === 'failing';
      if (!mayPass || performance.now() + pause > until) throw problem;
      await sleep(pause, undefined, { signal });
    }
  }
}

function isSilent(code: string): boolean {
  return code === 'unreachable' || code === 'timeout';
}
