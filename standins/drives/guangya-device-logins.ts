/*
 * Adds a login by device code to a server: one route hands out a code, and another is asked
 * repeatedly until it gives tokens or a final refusal. Both take the device from the headers, and
 * a code works only for the device that began it. A third route sets the user's answer from
 * outside, which is shared by the logins of this server and used up by the first one it settles.
 */
import { randomBytes } from 'node:crypto';
import type { DriveTokens } from '../backend/drive-tokens';
import { Reply } from '../frame/reply';
import type { Call, StandinServer } from '../frame/server';

export interface GuangyaKeys {
  readonly guangyaClientId: string;
  readonly guangyaProjectId: string;
  readonly guangyaSigningSecret: string;
}

const LIFETIME = 120;

interface DeviceLogin {
  readonly device: string;
  readonly begunAt: number;
}

/**
 * Logins that the user confirms in the drive's app. What he does there is told from outside, and
 * holds for the next question about a login:
 *
 *     curl -d '{"answer": "confirmed"}' $GUANGYA/standin/app      or access_denied, expired_token
 */
export function serveDeviceLogins(
  server: StandinServer,
  { guangyaClientId, guangyaProjectId }: GuangyaKeys,
  tokens: DriveTokens,
  confirmsAfter = Number.POSITIVE_INFINITY,
): void {
  const logins = new Map<string, DeviceLogin>();
  // While this is null, the age of a login decides. With the default `confirmsAfter` of infinity a
  // login then stays pending until it expires; with 3000 it is confirmed after three seconds.
  let told: string | null = null;

  server.route('POST', '/standin/app', (call) => {
    told = call.json<{ answer: string }>().answer;
    return null;
  });

  const deviceOf = ({ headers }: Call): string => {
    const device = String(headers['x-device-id'] ?? '');
    const isKnown =
      headers['x-client-id'] === guangyaClientId && headers['x-project-id'] === guangyaProjectId;
    if (!isKnown || !/^[0-9a-f]{32}$/.test(device)) throw refusal('invalid_client', 401);
    return device;
  };

  server.route('POST', '/v1/auth/device/code', (call) => {
    const device = deviceOf(call);
    const device_code = randomBytes(16).toString('hex');
    logins.set(device_code, { device, begunAt: Date.now() });
    const page = `${call.address}/device`;
    return {
      device_code,
      user_code: 'GYGY-2026',
      expires_in: LIFETIME,
      interval: 1,
      verification_url: page,
      verification_uri_complete: `${page}?user_code=GYGY-2026`,
    };
  });

  server.route('POST', '/v1/auth/token', (call) => {
    const code = call.json<{ device_code: string }>().device_code;
    const login = logins.get(code);
    // An unknown code has no device and so never equals the string from `deviceOf`, which also
    // rules out a missing login for the lines below.
    if (login?.device !== deviceOf(call)) return refusal('invalid_grant');
    const age = Date.now() - login.begunAt;
    const answer = told ?? (age >= confirmsAfter ? 'confirmed' : 'authorization_pending');
    // Age goes before the answer: a login older than 120 seconds is refused even when confirmed,
    // and `told` stays for another login.
    if (age > LIFETIME * 1000) return refusal('expired_token');
    if (answer === 'authorization_pending') return refusal(answer);
    // From here the login is settled either way. Clearing both means that the same code cannot
    // fetch tokens twice and that the next login needs its own answer.
    told = null;
    logins.delete(code);
    if (answer !== 'confirmed') return refusal(answer);
    return { token_type: 'Bearer', ...tokens.issue('guangya'), sub: 'guangya-user' };
  });
}

/**
 * Refusals carry HTTP status 200 unless told otherwise, so a caller has to look at `error`.
 */
const refusal = (error: string, status = 200) =>
  Reply.json({ error, error_description: error }, status);
