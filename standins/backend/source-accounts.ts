/*
 * Answers the app's calls about a user's profile and connected sources, and plays the login and
 * token servers of the cloud drives. Accounts lie in the store under the user's id, with type and
 * appUserId as key. A drive login runs in two steps: the callback stores a code under the state,
 * and the token call trades it in once. The app then adds the account with its configInfo, from
 * which later renewals take the refresh token. Removals are also written to the operation log, and
 * adding the same account again clears them there.
 */
import { Reply } from '../frame/reply';
import type { Call, StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import type { User } from './accounts';
import { type DriveToken, DriveTokens } from './drive-tokens';
import { refusal, success } from './envelope';
import type { MediaApi } from './media-api';
import { logOperation, type OperateLog } from './operate-logs';

interface SourceAccount {
  accountName: string | null;
  configInfo: string | null;
  type: string;
  appUserId: string;
}

/** The user's account, the copies of their sources, and the tokens of the cloud drives. */
export class SourceAccounts {
  #tokens: DriveTokens;

  constructor(
    api: MediaApi,
    server: StandinServer,
    private store: Store,
  ) {
    this.#tokens = new DriveTokens(store);
    const user = '/mediaplay/user/';
    api.forUser('POST', `${user}getUserInfo`, (who, call) => this.#userInfo(who, call));
    api.forUser('POST', `${user}getAccountToken`, (who, { query }) =>
      this.#renew(who, query.get('type') ?? '', query.get('appUserId') ?? ''),
    );
    api.forUser('POST', `${user}addResourceLibraryAccount`, (who, call) =>
      this.#add(who, call.json()),
    );
    api.forUser('POST', `${user}deleteResourceLibraryAccount`, (who, { query }) =>
      this.#remove(who, query.get('type') ?? '', query.get('appUserId') ?? ''),
    );
    api.forUser('POST', `${user}deleteResourceLibraryAccountByType`, (who, { query }) =>
      this.#remove(who, query.get('type') ?? ''),
    );
    this.#logins(api, server);
  }

  #userInfo({ userId, phone, nickName }: User, { address }: Call): object {
    const accounts = new Map<string, object[]>();
    // Gathers the accounts by type, since the app expects one entry per type with a list inside.
    // The type is taken out of each account because the group carries it.
    for (const { type, ...info } of this.#list(userId)) {
      accounts.set(type, [...(accounts.get(type) ?? []), info]);
    }
    return success({
      // A number of 19 digits: whoever reads it as an ordinary one gets the last digits wrong.
      userId: BigInt(userId),
      userName: phone,
      nickName,
      avatar: `${address}/t/p/original/avatar/${userId}.jpg`,
      accounts: [...accounts].map(([type, accountInfoList]) => ({ type, accountInfoList })),
      sourceLibraryImage: `${address}/t/p/original/banner/guide.jpg`,
      sourceLibraryUrl: `${address}/pages/guide`,
      shareUrl: `${address}/pages/share`,
      emailContact: 'help@standin.invalid',
      qqChannelNum: 'pd40917263',
      qqFansNum: '409172635',
    });
  }

  /**
   * Saving under the same key replaces the earlier copy, so connecting a source again updates it
   * instead of adding a second one.
   */
  #add({ userId }: User, account: SourceAccount): object {
    if (!account.type || !account.appUserId) return refusal('参数缺失');
    this.store.put('source-account', userId, keyOf(account), account);
    // An older removal must not take the new connection away from the user's other phones.
    for (const { key, value } of this.store.list<OperateLog>('operate-log', userId)) {
      if (value.operateType === 'deviceDelete' && keyOf(value.about) === keyOf(account)) {
        this.store.remove('operate-log', userId, key);
      }
    }
    return success();
  }

  /**
   * Without an appUserId every account of the type goes; with one, just the account that matches.
   * Finding nothing to remove still counts as success, so a repeated call does no harm.
   */
  #remove({ userId }: User, type: string, appUserId?: string): object {
    // The list is a new array, so removing entries from the store does not disturb the loop.
    for (const account of this.#list(userId)) {
      if (account.type !== type || (appUserId !== undefined && account.appUserId !== appUserId)) {
        continue;
      }
      this.store.remove('source-account', userId, keyOf(account));
      // Leaves a record for the user's other phones to find. The entry holds the account itself,
      // from which #add later works out the key.
      logOperation(this.store, userId, 'deviceDelete', 'phone', account, []);
    }
    return success();
  }

  #list(userId: string): SourceAccount[] {
    return this.store.list<SourceAccount>('source-account', userId).map(({ value }) => value);
  }

  /** The backend renews a drive's token from its copy of the account, and keeps the new one there. */
  #renew({ userId }: User, type: string, appUserId: string): object {
    const account = this.store.get<SourceAccount>(
      'source-account',
      userId,
      keyOf({ type, appUserId }),
    );
    if (!account) return refusal('账号不存在', 404);
    // An account saved without configInfo counts as one without a refresh token. Text that is not
    // JSON makes this throw.
    const old = JSON.parse(account.configInfo ?? '{}') as Partial<DriveToken>;
    const token = this.#tokens.renew(type, old.refresh_token ?? '');
    // The drive's refusal travels inside a successful envelope: the call to the backend worked,
    // and the app finds the drive's own error in the data.
    if (!token) return success(type === 'guangya' ? guangyaRefusal : driveRefusal);
    // New token fields replace the old ones, while other settings in configInfo stay. Storing the
    // result matters because the next renewal reads its refresh token from there.
    const configInfo = JSON.stringify({ ...old, ...token });
    this.store.put('source-account', userId, keyOf(account), { ...account, configInfo });
    // One drive gets the bare token, the others get it wrapped with state and code.
    return success(type === 'guangya' ? token : { state: 1, code: 0, message: '', data: token });
  }

  /**
   * A drive's login page ends at a callback address of the backend, with a code and the state that
   * the app made up. The app then fetches the token under this state, once.
   */
  #logins(api: MediaApi, server: StandinServer): void {
    const callback = '/mediaplay/accountCallBack/';
    // The key names the drive in the store and in the switch of #fetchToken, the value is its
    // spelling in the path. They differ for 123, whose callback ends in _123AuthorizeCallback.
    for (const [drive, name] of Object.entries({
      '115': '115',
      '123': '_123',
      aliyun: 'aliyun',
      baidu: 'baidu',
      guangya: 'guangya',
    })) {
      server.route('GET', `${callback}${name}AuthorizeCallback`, ({ query }) => {
        const code = query.get('code');
        // A login that was called off brings no code. Nothing is stored then, and a later token
        // call finds no login.
        if (code) this.store.put('drive-login', drive, query.get('state') ?? '', code);
        return finishedPage(code ? '登录成功，正在返回…' : '授权已取消');
      });
      // The path for 115 has a small g, as in 115getAccessToken, the others a capital one, as in
      // baiduGetAccessToken.
      api.open('GET', `${callback}${name}${name === '115' ? 'get' : 'Get'}AccessToken`, (call) =>
        this.#fetchToken(drive, call.query),
      );
    }
  }

  #fetchToken(drive: string, query: URLSearchParams): object {
    const state = query.get('state') ?? '';
    const code = this.store.get<string>('drive-login', drive, state);
    // The code in the query is optional: if left out, the state alone decides; if sent, it must
    // match the stored one.
    const known = code !== undefined && (query.get('code') ?? code) === code;
    // Removed as it is used, so a second call with the same state gets a refusal. A wrong code
    // leaves the login in place.
    if (known) this.store.remove('drive-login', drive, state);
    const token = known ? this.#tokens.issue(drive) : undefined;
    // Each drive has its own form of answer. Where no refusal is defined, a failed login yields an
    // empty object, so the app has to look for the token itself.
    switch (drive) {
      case '115':
        return token
          ? { state: 1, code: 0, message: '', data: token, error: '', errno: 0 }
          : driveRefusal;
      case 'aliyun':
        return token ? { ...token, token_type: 'Bearer', scope: 'user:base,file:all:read' } : {};
      case 'baidu':
        return token
          ? { ...token, scope: 'basic netdisk', session_key: '', session_secret: '' }
          : {};
      case 'guangya':
        return token ? { token_type: 'Bearer', ...token, sub: 'guangya-user' } : guangyaRefusal;
      default:
        return token ?? {};
    }
  }
}

/** How the drives say that a login no longer holds; the backend passes it on. */
const driveRefusal = {
  state: 0,
  code: 40140116,
  message: '授权已过期',
  error: '授权已过期',
  errno: 40140116,
};
const guangyaRefusal = { error: 'invalid_grant', error_description: 'the grant has expired' };

/**
 * Type baidu and user 42 give baidu/42, the key under which an account is saved, found, replaced
 * and removed.
 */
function keyOf({ type, appUserId }: Pick<SourceAccount, 'type' | 'appUserId'>): string {
  return `${type}/${appUserId}`;
}

function finishedPage(text: string): Reply {
  return Reply.text(
    `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${text}</title><p style="margin:40vh auto;text-align:center;font:18px sans-serif">${text}</p>`,
    'text/html',
  );
}
