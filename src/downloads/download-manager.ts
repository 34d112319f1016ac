import { makeObservable, observableRef } from 'mobx';
import { inBackground } from '../base/in-background';
import type { Step } from '../base/latest';
import { NetworkUtils } from '../base/network-utils';
import type { Scope } from '../base/scope';
import { DownloadPositions } from '../database/downloads/download-positions';
import { DownloadStatus } from '../database/downloads/download-task-entity';
import { dataOwner } from '../database/user/data-owner';
import type { DownloadChange } from '../host/host';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { Download } from './download';
import {
  type DownloadFailure,
  NO_ADDRESS,
  sourceFailure,
  transferFailure,
  WAITING_TO_RETRY,
} from './download-failures';
import { fileKey, placeOnPhone } from './download-files';
import type { DownloadServices } from './download-services';
import { runningPaths } from './host-transfers';
import { nextInLine } from './next-in-line';

/** The others wait: drives slow down whoever asks for many files at once. */
const AT_ONCE = 2;
const MOST_FAILURES = 6;
/** Doubled after each failure, in milliseconds. */
const FIRST_PAUSE = 1000;
/** How often the host is asked whether it still transfers what it should, in milliseconds. */
const CHECK_PACE = 15_000;

/**
 * The user's downloads. The host transfers the files; which one is next, from which address, and
 * what becomes of a failure is decided here.
 */
export class DownloadManager {
  /** The newest first. */
  downloads: readonly Download[] = [];
  #ready: Promise<void> | null = null;
  /** These have a place among those that run at once. */
  readonly #running = new Set<Download>();
  /** The user has asked for something and has not yet heard that it fails. */
  #isAwaited = false;
  /** Their source refused while nobody was waiting: after a log-out it is connected again later. */
  readonly #refused = new Set<Download>();

  constructor(
    private readonly services: DownloadServices,
    private readonly scope: Scope,
  ) {
    makeObservable(this, { downloads: observableRef });
  }

  /** Reads the downloads, and goes on with those that are not finished. */
  ensureInitialized(): Promise<void> {
    this.#ready ??= this.#load().catch((error) => {
      this.#ready = null;
      throw error;
    });
    return this.#ready;
  }

  async #load(): Promise<void> {
    const { host, repository } = this.services;
    // They wait for their owner, who has logged out.
    if ((await dataOwner.hasLeft()) ?? !(await repository.getToken())) return;
    const tasks = await repository.getAllDownloadTasks();
    this.downloads = tasks.map((task) => new Download(task, repository, this.scope));
    this.scope.add(host.downloads.onChange((change) => this.#follow(change)));
    this.scope.add(NetworkUtils.onOfflineChanged((isOffline) => !isOffline && this.#retryAll()));
    this.scope.every(CHECK_PACE, () => inBackground(this.#check()));
    const running = await runningPaths(this.services.host);
    await Promise.all(this.downloads.map((download) => this.#settle(download, running)));
    this.#startNext();
  }

  /** The host may have been started anew, and its last word may have been lost. */
  async #check(): Promise<void> {
    const transferred = [...this.#running].filter(
      ({ task }) => task.status === DownloadStatus.downloading && !task.error,
    );
    if (transferred.length === 0) return;
    const running = await runningPaths(this.services.host);
    for (const download of transferred) {
      if (!running.has(download.task.localPath)) await this.#settle(download, running);
    }
    this.#startNext();
  }

  /** What has become of a download while nobody looked. */
  async #settle(download: Download, running: ReadonlySet<string>): Promise<void> {
    const { downloads, files } = this.services.host;
    const { localPath } = download.task;
    if (download.isCompleted) return;
    if (running.has(localPath)) {
      if (!download.isUnderWay) await downloads.stop(localPath);
      else this.#running.add(download);
      return;
    }
    const file = localPath ? await files.stat(localPath) : null;
    if (file && file.size > 0) this.#complete(download, file.size);
    else if (download.isUnderWay) this.#queue(download);
  }

  /** Adds these files, or goes on with those that are there already and not finished. */
  async enqueue(wanted: readonly Download['task'][]): Promise<void> {
    await this.ensureInitialized();
    const { host, repository } = this.services;
    const known = new Map(this.downloads.map((download) => [fileKey(download.task), download]));
    const added: Download[] = [];
    for (const task of wanted) {
      const same = known.get(fileKey(task));
      if (!same) {
        const id = await repository.saveDownloadTask(task);
        added.push(new Download({ ...task, id }, repository, this.scope));
      } else if (!same.isCompleted || !(await host.files.exists(same.task.localPath))) {
        if (!same.isUnderWay) this.#queue(same);
      }
    }
    this.downloads = [...added, ...this.downloads];
    this.#isAwaited = true;
    this.#startNext();
  }

  pause(downloads: readonly Download[]): void {
    for (const download of downloads) {
      if (!download.isUnderWay) continue;
      const { localPath } = download.task;
      const isStarted = this.#running.has(download) && localPath;
      if (isStarted) inBackground(this.services.host.downloads.stop(localPath));
      this.#leave(download);
      download.become(DownloadStatus.paused);
    }
    this.#startNext();
  }

  /** After a pause or a failure. */
  resume(downloads: readonly Download[]): void {
    for (const download of downloads) {
      if (!download.isUnderWay && !download.isCompleted) this.#queue(download);
    }
    this.#isAwaited = true;
    this.#startNext();
  }

  /** Sources have been connected, perhaps those that were missing. */
  readonly retryRefused = (): void => {
    const refused = this.downloads.filter((download) => this.#refused.has(download));
    this.#refused.clear();
    for (const download of refused) {
      if (download.task.status === DownloadStatus.failed) this.#queue(download);
    }
    this.#startNext();
  };

  /** With their files. */
  async remove(downloads: readonly Download[]): Promise<void> {
    const { host, repository } = this.services;
    const left = new Set(downloads);
    // None of them may be started meanwhile.
    this.downloads = this.downloads.filter((download) => !left.has(download));
    for (const download of downloads) this.#leave(download);
    try {
      for (const download of downloads) {
        const { id, localPath } = download.task;
        if (localPath) await host.downloads.remove(localPath);
        if (id !== null) await repository.deleteDownloadTaskById(id);
        inBackground(DownloadPositions.forget(download.task));
        left.delete(download);
      }
    } finally {
      for (const download of left) if (download.isUnderWay) this.#queue(download);
      this.downloads = [...left, ...this.downloads];
      this.#startNext();
    }
  }

  #startNext(): void {
    if (this.scope.closed) return;
    for (const next of nextInLine(this.downloads, this.#running, AT_ONCE)) {
      this.#running.add(next);
      inBackground(next.work.run((step) => this.#start(next, step)));
    }
  }

  async #start(download: Download, step: Step): Promise<void> {
    const { host, player } = this.services;
    const { task } = download;
    const [answer] = await step(
      Promise.allSettled([player.resolveDownloadSource({ ...task, path: task.mediaPath })]),
    );
    if (answer.status === 'rejected') {
      if (!this.#isAwaited) this.#refused.add(download);
      return this.#fail(download, sourceFailure(answer.reason));
    }
    const source = answer.value;
    if (!source) return this.#fail(download, NO_ADDRESS);
    const place = await step(placeOnPhone(task, source.url, host.files));
    // Whoever erases the user's files must know of this one before it is there.
    await step(
      download.change({
        ...{ ...place, remoteUrl: source.url, totalBytes: source.size },
        ...{ status: DownloadStatus.downloading, error: null },
      }),
    );
    await step(host.downloads.start(place.localPath, source));
    this.#isAwaited = false;
  }

  #follow({ path, state, received, total, error }: DownloadChange): void {
    const download = this.downloads.find(({ task }) => task.localPath === path);
    if (!download) return;
    if (state === 'done') {
      this.#complete(download, received);
      this.#startNext();
    } else if (this.#running.has(download)) {
      // A transfer that could not even begin knows of nothing.
      if (total > 0) download.progress(received, total);
      if (state === 'failed') this.#fail(download, transferFailure(error));
    }
  }

  #complete(download: Download, size: number): void {
    this.#leave(download);
    const sizes = { downloadedBytes: size, totalBytes: size };
    inBackground(download.change({ ...sizes, status: DownloadStatus.completed, error: null }));
  }

  #fail(download: Download, { text, isPassing }: DownloadFailure): void {
    if (isPassing && ++download.failures < MOST_FAILURES) {
      download.rest();
      download.become(DownloadStatus.downloading, WAITING_TO_RETRY);
      inBackground(download.work.run((step) => this.#retryLater(download, step)));
      return;
    }
    this.#leave(download);
    download.become(DownloadStatus.failed, text);
    if (this.#isAwaited) dialogHost.showToast(text, 'warning');
    this.#isAwaited = false;
    this.#startNext();
  }

  /** It keeps its place: without a network the others would fail as well. */
  async #retryLater(download: Download, step: Step): Promise<void> {
    const pause = FIRST_PAUSE * 2 ** download.failures;
    await step(new Promise((resolve) => setTimeout(resolve, pause)));
    // The return of the network is heard of.
    if (!(await step(NetworkUtils.isOffline()))) await this.#start(download, step);
  }

  #retryAll(): void {
    for (const download of this.#running) {
      if (download.task.error !== WAITING_TO_RETRY) continue;
      inBackground(download.work.run((step) => this.#start(download, step)));
    }
  }

  #queue(download: Download): void {
    this.#leave(download);
    download.become(DownloadStatus.waiting);
  }

  #leave(download: Download): void {
    download.work.cancel();
    download.rest();
    this.#running.delete(download);
  }
}
