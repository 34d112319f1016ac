import { AppUserIdManager, isDriveType } from '../app/app-user-id-manager';
import type { UserInfo } from '../backend/user-info';
import { isJsonObject } from '../base/json';
import type { KeptAccount } from '../sources/accounts/source-kind';

/** One of the sources that the backend knew at the user's login. */
export interface RestorableAccount extends Omit<KeptAccount, 'config'> {
  readonly type: string;
  /** A JSON text. */
  readonly configInfo: string | null;
}

export function listAccounts(user: UserInfo | null, listedAt: number): RestorableAccount[] {
  return (user?.accounts ?? []).flatMap(({ type, accountInfoList }) =>
    (accountInfoList ?? []).map((info) => ({
      ...info,
      type: (type ?? '').toLowerCase(),
      listedAt,
    })),
  );
}

/** Fails when the text is no object. */
export function readConfig(configInfo: string): Record<string, unknown> {
  const config: unknown = JSON.parse(configInfo);
  if (!isJsonObject(config)) throw new Error('Not the configuration of a source');
  return config;
}

/**
 * A drive has one account at a time here, and the backend may know several: the one that is logged in
 * stays, else the last one counts.
 */
export async function withOneAccountPerDrive(
  accounts: readonly RestorableAccount[],
): Promise<RestorableAccount[]> {
  const chosen: RestorableAccount[] = [];
  for (const account of accounts) {
    const { type, appUserId } = account;
    const others = accounts.filter((each) => each.type === type);
    if (!isDriveType(type) || others.length === 1) {
      chosen.push(account);
      continue;
    }
    const current = await AppUserIdManager.getAppUserIdByType(type);
    const isThere = others.some((each) => each.appUserId === current);
    if (isThere ? appUserId === current : account === others.at(-1)) chosen.push(account);
  }
  return chosen;
}
