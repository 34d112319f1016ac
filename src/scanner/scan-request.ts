import type { SourceDriver, SourceEntry } from '../sources/source-driver';

/** What a scan is to look through. */
export interface ScanRequest {
  readonly source: SourceDriver;
  /** Empty for sources without connections. */
  readonly connectionId: string;
  /** Names of the folders above the entries, joined with "/"; empty at the top. */
  readonly basePath: string;
  readonly entries: readonly SourceEntry[];
  readonly contentType: 'video' | 'music';
  /** A collection of the user's to which the results are added. */
  readonly collectionId: number | null;
  /** Under which it is noted down what was chosen. */
  readonly taskId?: string;
  /**
   * Does here what the user did on other devices: before the scan looks at anything, and again while it
   * lasts. Never fails.
   */
  readonly hearNews?: () => Promise<unknown>;
  /** A saved task is started again: what the library has recognised stays as it is. */
  readonly isRestart?: boolean;
  /** The folders are looked through by themselves for what has come into them. */
  readonly isTracked?: boolean;
}
