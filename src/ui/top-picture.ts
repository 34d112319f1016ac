import { makeAutoObservable } from 'mobx';

/** The picture with which a page begins. The letters of the status bar have to fit what is behind them. */
export class TopPicture {
  /** The page has been scrolled: a strip in its own colour is behind the status bar now. */
  isCovered = false;

  constructor() {
    makeAutoObservable(this);
  }
}
