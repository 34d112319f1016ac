import { makeAutoObservable } from 'mobx';

/** What lies on top, for views that are not part of any page (the music mini player). */
class GlobalRouteStateStore {
  /** Absent while a sheet without a name is open, and before the first page. */
  currentRouteName: string | null = null;
  /** 2 is the music tab, 3 the folder tab. */
  currentMainTabIndex = 0;

  constructor() {
    makeAutoObservable(this);
  }

  setRouteName(name: string | null): void {
    this.currentRouteName = name;
  }

  setMainTabIndex(index: number): void {
    this.currentMainTabIndex = index;
  }
}

export const GlobalRouteState = new GlobalRouteStateStore();
