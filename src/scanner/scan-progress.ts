import {
  type AppEventBus,
  type ScannedContent,
  ScraperCompletedEvent,
  ScraperProgressEvent,
  type ScraperProgressType,
} from '../app/events';

/** Counts what one scan has done and tells the pages. */
export class ScanProgress {
  /** Entries of the folders that were listed. */
  scannedCount = 0;
  /** Files handed over for recognition, whatever became of them. */
  processedCount = 0;
  successCount = 0;
  /** Batches and folders, not files. */
  failedCount = 0;
  /** Folders that nobody could read, or not to their end. */
  lostFolders = 0;
  /** It has stopped answering; nobody knows how many folders are left there. */
  isSourceAway = false;
  /** False: something is left for another time. */
  isComplete = true;

  constructor(
    private readonly events: AppEventBus,
    private readonly contentType: ScannedContent,
  ) {}

  addScanned(count: number, text = '正在扫描... 已经扫描'): void {
    this.scannedCount += count;
    this.tell('collecting', 0.3, text + this.scannedCount);
  }

  addBatch(size: number, succeeded: boolean): void {
    this.processedCount += size;
    if (succeeded) this.successCount += size;
    else this.failedCount++;
  }

  addLostFolder(): void {
    this.failedCount++;
    this.lostFolders++;
    this.isComplete = false;
  }

  noteSourceAway(): void {
    this.isSourceAway = true;
    this.isComplete = false;
  }

  /** The share of what was found so far. */
  get share(): number {
    return this.successCount / Math.max(1, this.scannedCount);
  }

  tell(type: ScraperProgressType, progress: number, message: string): void {
    const { contentType, scannedCount, successCount } = this;
    this.events.fire(
      new ScraperProgressEvent({
        contentType,
        message,
        scannedCount,
        successCount,
        progress,
        type,
      }),
    );
  }

  tellEnd(): void {
    const { contentType, processedCount, successCount, failedCount } = this;
    this.events.fire(
      new ScraperCompletedEvent({ contentType, processedCount, successCount, failedCount }),
    );
  }
}
