/** What scans of a source write into the log; what it is about follows each of these texts. */
export interface ScanLog {
  readonly name: string;
  /** A file or the folder of a series that the library has; null: it is passed over in silence. */
  known(what: 'video' | 'audio' | 'folder'): string | null;
  /** A folder whose walk broke off. */
  failedFolder(contentType: 'video' | 'music', folder: { id: string; path: string }): string;
  /** The way through what was chosen broke off. */
  failedWalk: string;
  /** The scan as a whole broke off; absent: a text with the source's name says so. */
  failedScan?: string;
}

/** The usual lines. `walker` is the source's name in those of failures, where it is another one. */
export function scanLog(name: string, walker = name): ScanLog {
  return {
    name,
    known: (what) => `${name} ${what} already scraped: `,
    failedFolder: (contentType) =>
      `Error in _recursively${walker}Stream${contentType === 'music' ? 'Music' : 'Video'}Files: `,
    failedWalk: `Error in _collect${walker}AndStreamMedia: `,
  };
}
