import { computed, makeObservable, observable, observableRef } from 'mobx';
import { inBackground } from '../base/in-background';
import { Latest } from '../base/latest';
import type { Scope } from '../base/scope';
import type { DatabaseRepository } from '../database/database-repository';
import { DownloadStatus, DownloadTaskEntity } from '../database/downloads/download-task-entity';

/** How often the progress of a transfer is written down, in milliseconds. */
const SAVE_PACE = 5000;

type Changes = Parameters<typeof DownloadTaskEntity.copyWith>[1];

/** One file that is kept on the phone, or is to be, with its record. */
export class Download {
  /** In bytes a second; 0 while nothing arrives. */
  speed = 0;
  /** How often it has failed since it came further than ever. */
  failures = 0;
  /** Whatever is under way for it ends when something else begins. */
  readonly work: Latest;
  #measuredAt = 0;
  #most = 0;

  constructor(
    public task: DownloadTaskEntity,
    private readonly repository: Pick<DatabaseRepository, 'updateDownloadTask'>,
    scope: Scope,
  ) {
    makeObservable(this, {
      task: observableRef,
      speed: observable,
      isCompleted: computed,
      isUnderWay: computed,
    });
    this.work = new Latest(scope);
  }

  get isCompleted(): boolean {
    return this.task.status === DownloadStatus.completed;
  }

  /** It goes on by itself. */
  get isUnderWay(): boolean {
    const { status } = this.task;
    return status === DownloadStatus.waiting || status === DownloadStatus.downloading;
  }

  /** From 0 to 1. */
  get share(): number {
    const { downloadedBytes, totalBytes } = this.task;
    return this.isCompleted ? 1 : totalBytes > 0 ? downloadedBytes / totalBytes : 0;
  }

  /** Shown at once; the promise is for who needs it written down. */
  async change(changes: Changes): Promise<void> {
    this.task = DownloadTaskEntity.copyWith(this.task, { ...changes, updatedAt: Date.now() });
    await this.repository.updateDownloadTask(this.task);
  }

  become(status: number, error: string | null = null): void {
    inBackground(this.change({ status, error }));
  }

  progress(received: number, total: number): void {
    const now = Date.now();
    this.#measure(received, now);
    const status = DownloadStatus.downloading;
    const changes = { status, downloadedBytes: received, totalBytes: total, error: null };
    if (now - this.task.updatedAt > SAVE_PACE) inBackground(this.change(changes));
    else this.task = DownloadTaskEntity.copyWith(this.task, changes);
  }

  #measure(received: number, now: number): void {
    const bytes = received - this.task.downloadedBytes;
    const seconds = (now - this.#measuredAt) / 1000;
    // What came before a pause tells nothing of now.
    const isSteady = this.#measuredAt > 0 && seconds > 0 && seconds < 5 && bytes >= 0;
    const latest = isSteady ? bytes / seconds : 0;
    this.speed = this.speed > 0 ? 0.6 * this.speed + 0.4 * latest : latest;
    this.#measuredAt = now;
    if (received > this.#most) this.failures = 0;
    this.#most = Math.max(received, this.#most);
  }

  /** Nothing arrives any more. */
  rest(): void {
    this.speed = 0;
    this.#measuredAt = 0;
  }
}
