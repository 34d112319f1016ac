/*
 * Asks the account service for a device code and wraps it in a login: an address that carries the
 * confirmation page, and a `poll` that turns each answer into a token, a refusal or 'pending'.
 * Answers with an error status are read like ordinary ones, so both take the same path through
 * `poll`. `grantedToken` also checks the logins that the backend fetches for the web sign-in.
 */
import { type GuangyaTokenResp, guangyaTokenResp } from '../../backend/drive-token-records';
import { answerOf } from '../../base/http/http-client';
import { setting } from '../../base/settings';
import type { AppAnswer, AppLogin, GrantedToken } from '../drives/drive-sign-in';
import type { UserGuangyaApiService } from './guangya-api';

const GRANT = 'urn:ietf:params:oauth:grant-type:device_code';

/** Begins a login that the user confirms in the drive's app; null when the drive offers none. */
export async function askGuangyaApp(
  accounts: UserGuangyaApiService,
  deviceId: string,
): Promise<AppLogin | null> {
  const client_id = setting('guangyaClientId');
  const project_id = setting('guangyaProjectId');
  const headers = {
    'x-client-id': client_id,
    'x-device-id': deviceId,
    'x-project-id': project_id,
  };
  const about = { scope: '', client_id, project_id };
  const { data: code } = await accounts.createDeviceCode(about, headers);
  const { device_code, verification_uri_complete: page, interval, expires_in } = code;
  if (!page || !device_code) return null;
  // The interval is at least 1 second, and 3 when the answer names none; a missing lifetime counts
  // as 120 seconds.
  return {
    address: `gyp://auth?url=${encodeURIComponent(page)}`,
    interval: Math.max(1, interval ?? 3),
    expiresIn: expires_in ?? 120,
    async poll() {
      const question = { grant_type: GRANT, device_code, client_id };
      const answer = await accounts
        .pollToken(question, headers)
        .then(({ data }) => data, readRefusal);
      // A whole token goes first, then a known refusal: `access_denied` gives 'denied'. Any other
      // error, or an answer with neither, counts as 'pending'.
      return grantedToken(answer) ?? refusals[answer.error ?? ''] ?? 'pending';
    },
  };
}

/** Null for an answer without a whole login. */
export function grantedToken(answer: GuangyaTokenResp): GrantedToken | null {
  const { token_type, access_token, refresh_token, expires_in, sub } = answer;
  if (!access_token || !refresh_token) return null;
  return {
    accessToken: access_token,
    refreshToken: refresh_token,
    expiresIn: expires_in ?? 0,
    answer: { token_type, access_token, refresh_token, expires_in, sub },
  };
}

const refusals: Record<string, AppAnswer> = { access_denied: 'denied', expired_token: 'expired' };

/** Servers may answer "not yet" and "no" with an error status. */
function readRefusal(error: unknown) {
  const answer = answerOf(error);
  // A failure that carries no answer is thrown on, so `poll` rejects instead of reporting
  // 'pending'.
  if (!answer) throw error;
  return guangyaTokenResp(answer.data);
}
