import { makeAutoObservable, observableRef } from 'mobx';
import type { UserInfo } from './user-info';

/** Who is logged in; null until a login succeeds. The record is replaced, never changed. */
export class CurrentUser {
  info: UserInfo | null = null;
  /** What the record says of his sources is as old. */
  loggedInAt = 0;

  constructor() {
    makeAutoObservable(this, { info: observableRef, loggedInAt: false });
  }
}
