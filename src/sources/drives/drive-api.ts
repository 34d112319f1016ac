import type { DriveType } from '../../app/app-user-id-manager';
import { CurlLoggerDioInterceptor } from '../../base/http/curl-logger';
import { createHttpClient, type HttpClient } from '../../base/http/http-client';
import { createService, type Operations, type Service } from '../../base/http/operation';
import { TokenRenewal, type TokenRules } from '../../base/http/token-renewal';
import type { DatabaseRepository } from '../../database/database-repository';
import type { DriveLogin } from '../../database/logins/token-operations';
import { SourceError } from '../source-driver';

/** Thousands of files may be asked about in vain after a renewal that has failed; in milliseconds. */
const RENEWAL_REST = 30_000;

/** What a drive is asked for, as functions: each call is signed in, and the login renewed when due. */
export function createDriveApi<Table extends Operations>(
  operations: Table,
  rules: TokenRules<DriveLogin>,
  address: string,
  signal: AbortSignal,
): Service<Table> {
  const gentle = { rest: RENEWAL_REST };
  const renewal = new TokenRenewal({ ...rules, gentle }, () => client);
  const steps = [new CurlLoggerDioInterceptor(), renewal];
  const client: HttpClient = createHttpClient(steps, { signal });
  return createService(operations, client, address);
}

/** Fails with this reason when nobody is signed in to the drive. */
export async function needLogin(
  repository: Pick<DatabaseRepository, 'driveLogin'>,
  type: DriveType,
  reason: string,
): Promise<DriveLogin> {
  const login = await repository.driveLogin(type).get();
  if (!login) throw new SourceError('signedOut', reason);
  return login;
}
