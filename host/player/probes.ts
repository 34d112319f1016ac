import type { Worker } from 'node:worker_threads';
import type { ZelMediaDetailInfo } from '../../src/database/library/zel-media-detail-info';
import { HostError } from '../../src/host/host';
import { fromWireError, type WireError } from '../../src/host/wire';
import type { ZelMusicDetailInfo } from '../../src/player/media-probe';
import { startThread } from '../start-thread';
import { type MediaAddress, type ProbedHost, realAddress } from './media-source';

export interface ProbeJob {
  readonly kind: 'video' | 'music';
  readonly address: MediaAddress;
}
/** First the thread says that it has begun: starting it may take longer than the probe. */
export type ProbeAnswer = 'begun' | { result: unknown } | { error: WireError };

/** So many files are looked into at the same time. */
const THREADS = 3;
/** No sound file takes longer, however slow its server; in milliseconds. */
const LIMIT = 20_000;

/**
 * Looks into films and songs. A damaged file can keep a parser busy for minutes, and nothing stops a
 * parser but the end of its thread: so each file has a thread for itself, which ends with its time.
 */
export class Probes {
  readonly #workers = new Set<Worker>();
  readonly #idle: Worker[] = [];
  readonly #waiting: (() => void)[] = [];
  #running = 0;

  constructor(
    private readonly host: ProbedHost,
    private readonly limit = LIMIT,
  ) {}

  video(address: MediaAddress, signal?: AbortSignal): Promise<ZelMediaDetailInfo> {
    return this.#probe('video', address, signal) as Promise<ZelMediaDetailInfo>;
  }

  music(address: MediaAddress, signal?: AbortSignal): Promise<ZelMusicDetailInfo> {
    return this.#probe('music', address, signal) as Promise<ZelMusicDetailInfo>;
  }

  /** Making a thread takes longer than looking into a song. */
  prepare(): void {
    this.#idle.push(this.#newWorker());
  }

  /** The host stops: nobody waits for an answer any more. */
  async close(): Promise<void> {
    await Promise.all([...this.#workers].map((worker) => worker.terminate()));
  }

  async #probe(kind: ProbeJob['kind'], wanted: MediaAddress, signal?: AbortSignal) {
    const address = await realAddress(wanted, this.host);
    if (this.#running === THREADS) {
      await new Promise<void>((resolve) => this.#waiting.push(resolve));
    } else this.#running++;
    try {
      signal?.throwIfAborted();
      return await this.#run({ kind, address }, signal);
    } finally {
      // Whoever waits takes over this one's place.
      const next = this.#waiting.shift();
      if (next) next();
      else this.#running--;
    }
  }

  #newWorker(): Worker {
    const worker = startThread(new URL('./probe-worker.ts', import.meta.url));
    this.#workers.add(worker);
    return worker;
  }

  #run(job: ProbeJob, signal?: AbortSignal): Promise<unknown> {
    const worker = this.#idle.pop() ?? this.#newWorker();
    return new Promise((resolve, reject) => {
      const giveUp = (error: unknown) => {
        end();
        this.#workers.delete(worker);
        void worker.terminate();
        reject(error);
      };
      const cancel = () => giveUp(new HostError('cancelled'));
      let timer: ReturnType<typeof setTimeout> | undefined;
      const answer = (answered: ProbeAnswer) => {
        if (answered === 'begun') {
          timer = setTimeout(late, this.limit);
          return;
        }
        end();
        this.#idle.push(worker);
        if ('error' in answered) reject(fromWireError(answered.error));
        else resolve(answered.result);
      };
      const late = () => giveUp(new HostError('timeout', '文件无法解析'));
      const end = () => {
        clearTimeout(timer);
        signal?.removeEventListener('abort', cancel);
        worker.off('error', giveUp).off('message', answer);
      };
      signal?.addEventListener('abort', cancel);
      worker.on('error', giveUp).on('message', answer);
      worker.postMessage(job);
    });
  }
}
