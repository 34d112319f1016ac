import { fetched } from '../../backend/backend-fixture';
import { HostError, type HttpRequest } from '../../host/host';

/** The app's own pauses, such as those between two questions to a drive, are this much shorter. */
const HURRY = 50;
/** Whoever sets a longer timer watches over a connection. In milliseconds. */
const LONGEST_PAUSE = 2000;
/** How long a silent server is waited for, in milliseconds. */
const PATIENCE = 20;
/** An app that has asked nobody for so many turns has nothing left to do. */
const QUIET_TURNS = 20;

/** Everything that the app has begun, also what nobody waits for. */
export class UnderWay {
  readonly #begun = new Set<unknown>();
  readonly #real = { setTimeout, clearTimeout };
  /** Requests whose address holds one of these are not answered. */
  silent: readonly string[] = [];
  /** Hears of each request when it has begun. */
  whenAsked: (() => void) | null = null;

  constructor() {
    const { setTimeout: start, clearTimeout: stop } = this.#real;
    const hurried = (work: (...args: unknown[]) => void, pause = 0, ...args: unknown[]) => {
      if (pause > LONGEST_PAUSE) return start(work, pause, ...args);
      const timer = start(() => {
        this.#begun.delete(timer);
        work(...args);
      }, pause / HURRY);
      this.#begun.add(timer);
      return timer;
    };
    globalThis.setTimeout = Object.assign(hurried, start);
    globalThis.clearTimeout = (timer) => {
      this.#begun.delete(timer);
      stop(timer as NodeJS.Timeout);
    };
  }

  close(): void {
    Object.assign(globalThis, this.#real);
  }

  /** The way of all phones to all servers. */
  readonly http = async (request: HttpRequest) => {
    this.#begun.add(request);
    const isSilent = this.silent.some((path) => request.url.includes(path));
    const limits = [request.signal, isSilent && AbortSignal.timeout(PATIENCE)];
    const signal = AbortSignal.any(limits.filter((limit) => limit instanceof AbortSignal));
    try {
      const answer = fetched({ ...request, signal });
      this.whenAsked?.();
      return await answer;
    } catch (error) {
      if (request.signal?.aborted) throw new HostError('cancelled');
      throw new HostError(signal.aborted ? 'timeout' : 'unreachable', String(error));
    } finally {
      this.#begun.delete(request);
    }
  };

  async end(): Promise<void> {
    for (let turns = 0; turns < QUIET_TURNS; turns++) {
      await new Promise((resolve) => setImmediate(resolve));
      if (this.#begun.size > 0) turns = 0;
    }
  }
}
