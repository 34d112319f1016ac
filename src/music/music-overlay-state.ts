import { makeAutoObservable } from 'mobx';

/** True while the play-list sheet is open; the mini player hides meanwhile. */
class MusicOverlay {
  playlistDialogVisible = false;

  constructor() {
    makeAutoObservable(this);
  }

  setPlaylistDialogVisible(visible: boolean): void {
    this.playlistDialogVisible = visible;
  }
}

export const MusicOverlayState = new MusicOverlay();
