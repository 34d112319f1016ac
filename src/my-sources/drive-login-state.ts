/*
 * Shows a drive's login page and waits until it arrives at the callback address. The state text
 * made here goes out with the login address, is compared with the one in the callback and then
 * serves to fetch the token. After that the login is stored and the drive's files replace the
 * page; a failure closes the page with a message. Storing is a function of its own, which the
 * Guangya login uses as well.
 */
import { AppUserIdManager, type DriveType } from '../app/app-user-id-manager';
import { AccountStatusUpdatedEvent, type AppEventBus } from '../app/events';
import type { Route } from '../app/route';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { inBackground } from '../base/in-background';
import { toJsonText } from '../base/json';
import { errorText } from '../base/mask-secrets';
import type { Scope } from '../base/scope';
import type { DatabaseRepository } from '../database/database-repository';
import type { WebViewEvent } from '../host/host';
import type { DriveSignIn, GrantedToken } from '../sources/drives/drive-sign-in';
import { SourceError } from '../sources/source-driver';
import { behindBox } from '../ui/dialogs/behind-box';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { OutsidePage } from '../ui/web-view/outside-page';

const LETTERS = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789';

export interface DriveLoginServices {
  readonly repository: Pick<DatabaseRepository, 'driveLogin' | 'shareAccount'>;
  readonly backend: Pick<VelmoraApiService, 'addResourceLibraryAccount'>;
  readonly events: Pick<AppEventBus, 'fire'>;
  /** In the place of this page. */
  replaceBy(page: Route): void;
  close(): void;
}

/** The drive's own login page, and what follows when it has come to its end. */
export class DriveLoginState {
  readonly page: OutsidePage;
  /** The token waits at the backend under this text, which nobody else can guess. */
  readonly #state = `${Date.now()}-${randomText(16)}`;
  /**
   * Set once a callback has been accepted, so that a page reported as finished twice does not
   * fetch the token twice.
   */
  #isHandled = false;

  constructor(
    private readonly type: DriveType,
    readonly signIn: DriveSignIn,
    private readonly browser: Route,
    private readonly services: DriveLoginServices,
    scope: Scope,
  ) {
    // The state goes into the address, and the same text must be used later for fetchToken.
    const url = signIn.address(this.#state);
    this.page = new OutsidePage({ url, onEvent: (event) => this.#follow(event) }, scope);
  }

  #follow({ type, url }: WebViewEvent): void {
    const { callback, needsCode } = this.signIn;
    if (type !== 'finished' || !url?.startsWith(callback) || this.#isHandled) return;
    const query = new URL(url).searchParams;
    const code = query.get('code') ?? '';
    // A login that somebody else began must not become this user's.
    const state = query.get('state');
    // A callback that fails here is ignored rather than ending the login: #isHandled is still
    // false, so a later one can succeed.
    if ((state !== null && state !== this.#state) || (needsCode && !code)) return;
    this.#isHandled = true;
    inBackground(this.finish(code));
  }

  async finish(code: string): Promise<void> {
    try {
      await behindBox('登录中...', async () => {
        const token = await this.signIn.fetchToken(this.#state, code);
        await keepLogin(this.type, this.signIn, token, this.services);
      });
      // Reached after the login has been stored, so the page that opens can already use it.
      this.services.replaceBy(this.browser);
      if (this.signIn.welcome) dialogHost.showToast(this.signIn.welcome);
    } catch (error) {
      this.services.close();
      // A SourceError brings a text fit for the user as it is; other errors get a prefix and go
      // through errorText.
      const text = error instanceof SourceError ? error.message : `登录失败：${errorText(error)}`;
      dialogHost.showToast(text, 'warning');
    }
  }
}

/** Stores a new login, and has the backend keep a copy for the user's other devices. */
export async function keepLogin(
  type: DriveType,
  signIn: DriveSignIn,
  { accessToken, refreshToken, expiresIn, answer }: GrantedToken,
  { repository, events }: Pick<DriveLoginServices, 'repository' | 'events'>,
): Promise<void> {
  // Comes before fetchAccount, which is handed no token and so has to find the login elsewhere.
  await repository.driveLogin(type).save(accessToken, refreshToken, expiresIn);
  const account = await signIn.fetchAccount();
  // Without an account there is no id to store or share under, but the login stays saved and the
  // event is still fired.
  if (account) {
    await AppUserIdManager.setAppUserIdByType(type, account.id);
    repository.shareAccount({
      accountName: account.name,
      configInfo: toJsonText(answer),
      type,
      appUserId: account.id,
    });
  }
  events.fire(new AccountStatusUpdatedEvent());
}

function randomText(length: number): string {
  // With 62 letters, 256 % 62 is 8, so fair is 248, or four bytes for each letter.
  const fair = 256 - (256 % LETTERS.length);
  let text = '';
  while (text.length < length) {
    const [byte] = crypto.getRandomValues(new Uint8Array(1));
    // Bytes from 248 on are thrown away and drawn again; otherwise the first eight letters would
    // come up more often. Byte 61 gives "9", byte 62 gives "a" again.
    if (byte! < fair) text += LETTERS[byte! % LETTERS.length];
  }
  return text;
}
