/** Says how much of a history to delete on the server. */
export const DeleteFlag = { one: 1, all: 2 } as const;
export type DeleteFlag = (typeof DeleteFlag)[keyof typeof DeleteFlag];

/** What the server learns of a played track. */
export interface PlayedTrack {
  mediaPath: string;
  musicId: number | null;
  type: string | null;
  appUserId: string;
}

/**
 * What the database tells the account's server when the user changes something here. The backend
 * client implements it; the database only knows this much of it.
 */
export interface BackendMirror {
  deleteMediaHistory(mediaPath: string, deleteFlag: DeleteFlag): Promise<unknown>;
  deleteMusicHistory(mediaPath: string | null, deleteFlag: DeleteFlag): Promise<unknown>;
  deleteMediaFavorite(mediaPath: string): Promise<unknown>;
  deleteMusicFavorite(mediaPath: string): Promise<unknown>;
  saveOrUpdateMusicHistory(track: PlayedTrack): Promise<unknown>;
  saveOrUpdateMusicFavorite(
    mediaPath: string,
    scraperType: string,
    appUserId: string,
  ): Promise<unknown>;
  /** Drops the server's copy of a source account. */
  deleteResourceLibraryAccount(appUserId: string, type: string): Promise<unknown>;
}
