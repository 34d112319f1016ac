/*
 * Turns a film or the episodes of a season into download tasks and tracks which of them are
 * marked. The choices are fixed when the state is made; what can still be chosen is computed from
 * the manager's downloads, matched by file key. load() has to run before a film can be started,
 * and start() hands the marked tasks to the manager.
 */
import { computed, makeObservable } from 'mobx';
import type { Episode } from '../../backend/episodes';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import type { DownloadTaskEntity } from '../../database/downloads/download-task-entity';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { Download } from '../download';
import { fileKey, newDownload } from '../download-files';
import type { DownloadManager } from '../download-manager';
import { Marked } from '../marked';

/** A film, or an episode that can be chosen. */
export interface DownloadChoice {
  readonly key: string;
  readonly picture: string | null;
  readonly task: DownloadTaskEntity;
}

interface Wanted {
  readonly media: ScraperMediaEntity;
  /** None for a film. */
  readonly episodes: readonly Episode[];
  readonly seasonNumber: number | null;
}

/** Which files of a title are to be kept on the phone. */
export class DownloadChoiceState {
  readonly choices: readonly DownloadChoice[];
  readonly marked = new Marked<DownloadChoice>();

  constructor(
    private readonly manager: DownloadManager,
    readonly wanted: Wanted,
  ) {
    makeObservable(this, { known: computed, open: computed });
    const { media, episodes, seasonNumber: season } = wanted;
    const now = Date.now();
    // A film has no episodes; the single null gives it one choice, so choices is not empty in
    // either case.
    const files = episodes.length > 0 ? episodes : [null];
    this.choices = files.map((episode, index) => {
      // In the list the newest stand on top: there the first episode is to stand.
      const task = newDownload(media, { episode, season, now: now - index });
      return { key: fileKey(task), picture: episode?.stillPathSrc ?? null, task };
    });
  }

  get known(): ReadonlyMap<string, Download> {
    return new Map(this.manager.downloads.map((download) => [fileKey(download.task), download]));
  }

  /** What is neither there nor on its way. */
  get open(): ReadonlySet<DownloadChoice> {
    // Without a download both fields are undefined and the choice is open. A download that is
    // neither completed nor under way can be chosen again.
    const isOpen = ({ key }: DownloadChoice) => {
      const download = this.known.get(key);
      return !download?.isCompleted && !download?.isUnderWay;
    };
    // The set holds the same objects as choices, so it can be compared with the marks by identity.
    return new Set(this.choices.filter(isOpen));
  }

  get isFilm(): boolean {
    return this.wanted.episodes.length === 0;
  }

  async load(): Promise<void> {
    await this.manager.ensureInitialized();
    // A film has no row to tick, so it is marked here. That waits for the manager, since open
    // depends on its downloads.
    if (this.isFilm) this.marked.set(this.open);
  }

  start(): void {
    // Filtering choices keeps the order of the list, whatever the order of the taps. It must come
    // before the marks are cleared.
    const chosen = this.choices.filter((choice) => this.marked.items.has(choice));
    this.marked.set([]);
    inBackground(this.#enqueue(chosen.map(({ task }) => task)));
  }

  async #enqueue(tasks: readonly DownloadTaskEntity[]): Promise<void> {
    try {
      await this.manager.enqueue(tasks);
      dialogHost.showToast('已加入下载');
    } catch (error) {
      dialogHost.showToast(`无法开始下载: ${errorText(error)}`, 'warning');
    }
  }
}
