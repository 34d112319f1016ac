/*
 * Signs the user in to Guangya through the drive's app, or on a web page when there is no app to
 * ask or it does not confirm. The app is polled until it gives a token, refuses or runs out of
 * time. Each web page gets a new verifier, which its callback has to bring back. Both ways end in
 * one finishing step that stores the login and opens the files, or shows a new page with the
 * error.
 */
import { makeObservable, observableRef, runInAction } from 'mobx';
import type { Route } from '../app/route';
import { inBackground } from '../base/in-background';
import { errorText, maskSecrets } from '../base/mask-secrets';
import { Scope } from '../base/scope';
import { host } from '../host/current';
import type { WebViewEvent } from '../host/host';
import type { AppLogin, DriveSignIn, GrantedToken } from '../sources/drives/drive-sign-in';
import { newCodeVerifier } from '../sources/guangya/guangya-sign-in';
import { behindBox } from '../ui/dialogs/behind-box';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { OutsidePage } from '../ui/web-view/outside-page';
import { type DriveLoginServices, keepLogin } from './drive-login-state';

const TO_WEB = 'Falling back to web login.';
/**
 * The keys are the answers of a poll that are not a token, so #ask can look its message up
 * directly.
 */
const refusals = {
  pending: `Guangya app authorization timed out. ${TO_WEB}`,
  denied: `Guangya app authorization was denied. ${TO_WEB}`,
  expired: `Guangya app authorization expired. ${TO_WEB}`,
};

/** The user confirms the login in the drive's own app; without it, or when that fails, on a page. */
export class GuangyaLoginState {
  /** The user is expected in the drive's app. */
  isWaiting = false;
  page: OutsidePage | null = null;
  message: string | null = null;
  /** What belongs to the page alone. */
  #pageScope = new Scope();
  #isBusy = false;

  constructor(
    readonly signIn: DriveSignIn,
    private readonly browser: Route,
    private readonly services: DriveLoginServices,
    private readonly scope: Scope,
  ) {
    makeObservable(this, {
      isWaiting: observableRef,
      page: observableRef,
      message: observableRef,
    });
    // Reads the field at the time of closing, and so ends the latest page rather than the one that
    // was there at the start.
    scope.add(() => this.#pageScope.close());
    inBackground(this.#begin());
  }

  async #begin(): Promise<void> {
    try {
      // A sign-in without askApp, or one that answers with nothing, goes straight to the web page.
      const login = (await this.signIn.askApp?.()) ?? null;
      if (this.scope.closed) return;
      if (login && (await opens(login.address))) this.#await(login);
      else this.#showPage(null);
    } catch (error) {
      this.#say(`Failed to start authorization: ${errorText(error)}`);
    }
  }

  #await(login: AppLogin): void {
    runInAction(() => {
      this.isWaiting = true;
    });
    // The login counts in seconds, performance.now() in milliseconds: 60 becomes 60000. That clock
    // does not jump when the system time is changed.
    const end = performance.now() + login.expiresIn * 1000;
    // One timer for one poll: the next is set after the last has answered, so that slow polls do
    // not overlap.
    const askLater = () =>
      this.scope.after(login.interval * 1000, () => inBackground(this.#ask(login, end, askLater)));
    askLater();
  }

  /** Also once after the end: while the user was in the other app, this one may have stood still. */
  async #ask(login: AppLogin, end: number, askLater: () => void): Promise<void> {
    // Taken before the poll. With 60 seconds allowed, one begun at 59 and still pending is
    // followed by another; one begun at 61 is the last.
    const isLast = performance.now() > end;
    // A lost connection counts as pending, since the user may still confirm in the app.
    const answer = await login.poll().catch(() => 'pending' as const);
    if (this.scope.closed) return;
    if (typeof answer === 'object') await this.#finish(async () => answer);
    else if (answer === 'pending' && !isLast) askLater();
    else this.#showPage(refusals[answer]);
  }

  /** Each page has a secret of its own, so that only the latest can end the login. */
  #showPage(message: string | null): void {
    if (this.scope.closed) return;
    // Closes what belongs to the old page before the new one gets a scope of its own.
    this.#pageScope.close();
    this.#pageScope = new Scope();
    const verifier = newCodeVerifier();
    const url = this.signIn.address(verifier);
    // The verifier is bound to this page's handler, so an event is compared with the secret of the
    // page it came from.
    const onEvent = (event: WebViewEvent) => this.#follow(event, verifier);
    const page = new OutsidePage({ url, onEvent }, this.#pageScope);
    runInAction(() => {
      this.isWaiting = false;
      this.page = page;
      this.message = message;
    });
  }

  #follow(event: WebViewEvent, verifier: string): void {
    // Errors in embedded frames are passed over, as the page itself may still work.
    if (event.type === 'error' && event.mainFrame) {
      this.#say(`Web authorization load failed: ${maskSecrets(event.message)}`);
    }
    const isEnd = event.type === 'finished' && event.url.startsWith(this.signIn.callback);
    // While a login is being finished, a further callback is ignored.
    if (!isEnd || this.#isBusy) return;
    const state = new URL(event.url).searchParams.get('state')?.trim();
    if (state) inBackground(this.#finish(() => this.#fetchToken(state, verifier)));
    else dialogHost.showToast('Invalid callback params', 'warning');
  }

  async #fetchToken(state: string, verifier: string): Promise<GrantedToken> {
    // Thrown inside #finish, so a wrong state is handled like a failed login: a toast and a fresh
    // page.
    if (state !== verifier) throw new Error('Invalid PKCE state');
    return this.signIn.fetchToken(state, '');
  }

  async #finish(fetchToken: () => Promise<GrantedToken>): Promise<void> {
    this.#isBusy = true;
    try {
      await behindBox('Signing in...', async () =>
        keepLogin('guangya', this.signIn, await fetchToken(), this.services),
      );
      // The user may have left meanwhile; the login stays stored, but no page is opened.
      if (!this.scope.closed) this.services.replaceBy(this.browser);
    } catch (error) {
      const text = `Login failed: ${errorText(error)}`;
      dialogHost.showToast(text, 'warning');
      this.#showPage(text);
    } finally {
      this.#isBusy = false;
    }
  }

  #say(message: string): void {
    runInAction(() => {
      this.message = message;
    });
  }
}

async function opens(address: string): Promise<boolean> {
  // A failure to open the app counts as having no app, which leads to the web page.
  return host()
    .app.openOutside(address)
    .catch(() => false);
}
