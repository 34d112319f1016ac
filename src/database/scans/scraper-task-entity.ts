import { boolean, integer, type NewRow, type RowOf, Table, text } from '../file/table';

/** One file or folder that the user chose for a scan. */
export const scraperTaskTable = new Table(
  'scraper_task',
  {
    id: integer,
    /** Shared by all rows of one request. */
    taskId: text.notNull,
    sourceType: text.notNull,
    basePath: text.notNull,
    filePath: text.notNull,
    fileName: text.notNull,
    fileId: text.notNull,
    isDirectory: boolean.notNull,
    isVideo: boolean.notNull,
    /** In bytes, as decimal text. */
    fileSize: text,
    /** As ISO-8601 text. */
    modifiedDate: text,
    createdAt: integer.notNull,
    updatedAt: integer,
    /** "pending", "processing" or "failed". */
    status: text.notNull,
    errorMessage: text,
  },
  { key: 'id', autoIncrement: true },
);
export interface ScraperTaskEntity extends RowOf<typeof scraperTaskTable> {}

export const ScraperTaskEntity = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<ScraperTaskEntity>): ScraperTaskEntity => scraperTaskTable.row(values),
};
