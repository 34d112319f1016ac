import { integer, type RowOf, Table, text } from '../table';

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
    remoteUrl: text,
    /** 0 waiting, 1 downloading, 2 completed, 3 failed, 4 cancelled, 5 paused. */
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
