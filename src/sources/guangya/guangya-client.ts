/*
 * Builds the services for the drive's two APIs. The file API goes through the login rules set
 * here: they sign requests with the current token, recognise an ended login and lead to the
 * sign-in page when it cannot be renewed. The account API gets a plain client without those rules,
 * as its calls are the ones that obtain a login.
 */
import { CurlLoggerDioInterceptor } from '../../base/http/curl-logger';
import { createHttpClient } from '../../base/http/http-client';
import { createService } from '../../base/http/operation';
import { isJsonObject } from '../../base/json';
import { setting } from '../../base/settings';
import { PanGuangyaLoginRoute, PanGuangyaShowRoute } from '../../routes/routes';
import { createDriveApi } from '../drives/drive-api';
import type { DriveServices } from '../drives/drive-services';
import { relayedLoginRules } from '../drives/relayed-login-rules';
import { SignInAgain } from '../drives/sign-in-again';
import {
  accountOperations,
  type GuangyaApiService,
  operations,
  type UserGuangyaApiService,
} from './guangya-api';
import { buildGuangyaSign, buildGuangyaTraceparent } from './guangya-sign-util';

/**
 * Codes in the body of an answer that mean an ended login, whatever the HTTP status is.
 */
const EXPIRED = [117, 401];

export function createGuangyaApi(services: DriveServices): GuangyaApiService {
  const rules = relayedLoginRules(
    {
      type: 'guangya',
      signIn: new SignInAgain(
        () => PanGuangyaLoginRoute({ isScraper: false }),
        PanGuangyaShowRoute.routeName,
      ),
      texts: {
        unknownAccount: 'Guangya account missing. Please sign in again.',
        refused: 'Guangya token refresh failed. Please sign in again.',
        noAnswer: 'Failed to refresh Guangya token: ',
        failed: 'Failed to refresh Guangya token: ',
      },
      forgetsRefused: true,
      // The time is read once, because the `timestamp` header and the signature must agree.
      // Milliseconds are cut to whole seconds: 1700000000999 becomes '1700000000'.
      sign({ headers }, token) {
        const timestamp = String(Math.floor(Date.now() / 1000));
        headers.set({
          Authorization: `Bearer ${token?.accessToken ?? null}`,
          client_id: setting('guangyaClientId'),
          timestamp,
          sign: buildGuangyaSign(timestamp),
          traceparent: buildGuangyaTraceparent(),
          'Content-Type': 'application/json',
        });
      },
      // Either sign is enough, so a status of 200 with code 117 counts as expired too. The
      // comparison is strict: a code that comes as the text '401' does not match.
      isExpired: ({ status, data }) =>
        status === 401 || (isJsonObject(data) && EXPIRED.includes(data.code as number)),
    },
    services,
  );
  return createDriveApi(operations, rules, setting('guangyaApiAddress'), services.signal);
}

export function createGuangyaAccountApi({ signal }: DriveServices): UserGuangyaApiService {
  const client = createHttpClient([new CurlLoggerDioInterceptor()], { signal });
  return createService(accountOperations, client, setting('guangyaAccountAddress'));
}
