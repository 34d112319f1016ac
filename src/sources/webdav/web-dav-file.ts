/** A file or folder on a WebDAV server, whichever way the server tells of it. */
export interface WebDavFile {
  /** As the user sees it. */
  readonly name: string;
  /** On the server; library rows keep it. */
  readonly path: string;
  readonly isDirectory: boolean;
  /** In bytes. */
  readonly size: number;
  /** The server's own text: an ISO date or one of HTTP. */
  readonly modified: string;
  /** Where its content can be fetched; empty when the server does not say. */
  readonly rawUrl: string;
}

export interface WebDavFolder {
  readonly files: readonly WebDavFile[];
  /** The server holds more than it has told. */
  readonly isCutShort: boolean;
}

/** One way in which servers can be asked for their files. Paths are those of the app. */
export interface WebDavDialect {
  getDirList(path: string, signal?: AbortSignal): Promise<WebDavFolder>;
  /** Null when the server tells nothing about it. */
  getFileInfo(path: string, signal?: AbortSignal): Promise<WebDavFile | null>;
}
