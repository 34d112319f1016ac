import { integer, type NewRow, protectedText, type RowOf, Table, text } from '../file/table';

/** A file that was, or is to be, kept on the phone. */
export const downloadTaskTable = new Table(
  'download_task',
  {
    id: integer,
    mediaPath: text.notNull,
    mediaTitle: text.notNull,
    mediaType: text,
    scraperType: text,
    connectionId: text,
    /** The source's id of the downloaded file. */
    thirdPartId: text,
    seasonNumber: integer,
    episodeNumber: integer,
    episodeName: text,
    fileName: text.notNull,
    /** Empty until the download has been handed to the host. */
    localPath: text.notNull,
    /** Some drives want their access token in the address. */
    remoteUrl: protectedText,
    /** See `DownloadStatus`. */
    status: integer.notNull,
    downloadedBytes: integer.notNull,
    totalBytes: integer.notNull,
    error: text,
    createdAt: integer.notNull,
    updatedAt: integer.notNull,
  },
  { key: 'id', autoIncrement: true },
);
export interface DownloadTaskEntity extends RowOf<typeof downloadTaskTable> {}

export const DownloadStatus = {
  waiting: 0,
  downloading: 1,
  completed: 2,
  failed: 3,
  cancelled: 4,
  paused: 5,
} as const;

type DownloadChanges = Partial<
  Pick<
    DownloadTaskEntity,
    | 'id'
    | 'fileName'
    | 'localPath'
    | 'remoteUrl'
    | 'status'
    | 'downloadedBytes'
    | 'totalBytes'
    | 'error'
    | 'updatedAt'
  >
>;

export const DownloadTaskEntity = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<DownloadTaskEntity>): DownloadTaskEntity => downloadTaskTable.row(values),

  /** A changed copy. An absent value keeps the field, only an `error` of null clears it. */
  copyWith(task: DownloadTaskEntity, changes: DownloadChanges): DownloadTaskEntity {
    const given = Object.entries(changes).filter(
      ([field, value]) => value != null || (field === 'error' && value === null),
    );
    return { ...task, ...Object.fromEntries(given) };
  },
};
