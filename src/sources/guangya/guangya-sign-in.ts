/*
 * Offers two ways to a Guangya login. On the web, `address` builds the page for a state and
 * `fetchToken` later collects the login from the backend with that same state; in the app,
 * `askApp` begins a login that is polled. Both send the stored device id, and `fetchAccount` then
 * asks the drive whose login it is.
 */
import { sha256 } from '@noble/hashes/sha2.js';
import { randomBytes, utf8ToBytes } from '@noble/hashes/utils.js';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { setting } from '../../base/settings';
import { host } from '../../host/current';
import { callbackAddress, type DriveSignIn, pageAddress } from '../drives/drive-sign-in';
import { SourceError } from '../source-driver';
import { type GuangyaApiService, isSuccess, type UserGuangyaApiService } from './guangya-api';
import { askGuangyaApp, grantedToken } from './guangya-app-login';
import { randomHex } from './guangya-sign-util';

export function guangyaSignIn(
  api: GuangyaApiService,
  accounts: UserGuangyaApiService,
  backend: VelmoraApiService,
): DriveSignIn {
  const callback = callbackAddress('guangya');
  return {
    title: '光鸭网盘登录',
    callback,
    // The challenge is the SHA-256 of the state in base64url, as S256 demands, so `fetchToken`
    // must be given the very state used here.
    address: (state) =>
      pageAddress(`${setting('guangyaWebAddress')}/oauth/`, {
        client_id: setting('guangyaClientId'),
        response_type: 'code',
        scope: 'user offline',
        code_challenge: base64Url(sha256(utf8ToBytes(state))),
        code_challenge_method: 'S256',
        redirect_uri: callback,
        state,
      }),
    async fetchToken(state) {
      const { data } = await backend.getGuangyaAccessToken({ state, deviceId: await deviceId() });
      const token = grantedToken(data);
      if (!token) throw new SourceError('refused', 'Failed to get Guangya token');
      return token;
    },
    // Null when the drive refuses or names no user id. The fallback name stands in for a missing
    // nickname, not for an empty one.
    async fetchAccount() {
      const { data: answer } = await api.getUserInfo();
      const { userId: id, nickName } = answer.data ?? {};
      return isSuccess(answer) && id ? { id, name: nickName ?? 'Guangya Pan' } : null;
    },
    askApp: async () => askGuangyaApp(accounts, await deviceId()),
  };
}

/**
 * The state of a login. The drive is shown only its hash, and the backend proves with the state
 * itself that it is the one who may fetch the login.
 */
export const newCodeVerifier = () => base64Url(randomBytes(32));

const DEVICE_ID = 'guangya_device_id';

/** Under which the drive knows this installation; made at the first login. */
async function deviceId(): Promise<string> {
  const { preferences } = host();
  const known = await preferences.get<string>(DEVICE_ID);
  if (known) return known;
  // 16 bytes make 32 hex digits. The id is stored before it is returned, so later logins find the
  // same one.
  const id = randomHex(16);
  await preferences.set(DEVICE_ID, id);
  return id;
}

function base64Url(bytes: Uint8Array): string {
  // `btoa` takes one character per byte. The 32 bytes that both callers pass give 44 characters,
  // and 43 once the '=' is gone; the other replacements keep the text usable in an address without
  // escaping.
  const text = btoa(String.fromCharCode(...bytes));
  return text.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}
