/** What a sync of all sources reports; absent values have not changed. */
export interface SyncReport {
  isSyncing?: boolean;
  totalCount?: number;
  processedCount?: number;
  deletedCount?: number;
}

export type Report = (progress: SyncReport) => void;
