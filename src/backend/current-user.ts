import { makeAutoObservable, observableRef } from 'mobx';
import type { UserInfo } from './user-info';

/** Who is logged in; null until a login succeeds. The record is replaced, never changed. */
export class CurrentUser {
  info: UserInfo | null = null;

  constructor() {
    makeAutoObservable(this, { info: observableRef });
  }
}
