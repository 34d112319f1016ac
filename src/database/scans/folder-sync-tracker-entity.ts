import { integer, type NewRow, type RowOf, Table, text } from '../file/table';

/** A folder that is looked through again for new files. */
export const folderSyncTrackerTable = new Table(
  'folder_sync_tracker',
  {
    id: integer,
    scraperType: text.notNull,
    /** Empty text for sources without a connection. */
    connectionId: text,
    folderId: text.notNull,
    folderName: text,
    /** The folder that contains this one. */
    folderPath: text,
    /** In whole seconds, unlike the other times. */
    lastSyncTime: integer.notNull,
    videoFiles: integer,
    createdAt: integer.notNull,
    updatedAt: integer.notNull,
  },
  { key: 'id', autoIncrement: true },
);
export interface FolderSyncTrackerEntity extends RowOf<typeof folderSyncTrackerTable> {}

export const FolderSyncTrackerEntity = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<FolderSyncTrackerEntity>): FolderSyncTrackerEntity =>
    folderSyncTrackerTable.row(values),
};
