import { join } from 'node:path';
import { StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import { AccountApi } from './account-api';
import { Accounts } from './accounts';
import { type Keys, tokenExpired } from './checks';
import { Devices } from './devices';
import { LogServer } from './log-server';
import { MediaApi } from './media-api';
import { servePolicies } from './policies';
import { SourceAccounts } from './source-accounts';

/** The maker's servers: the account API, the media API, and the site with policies and logs. */
export function makeBackend(
  keys: Keys,
  store: Store,
  dataFolder: string,
  say: (line: string) => void,
): { account: StandinServer; media: StandinServer; site: StandinServer } {
  const account = new StandinServer(tokenExpired);
  const media = new StandinServer(tokenExpired);
  const site = new StandinServer();
  const accounts = new Accounts(store, keys.tenantId);

  new AccountApi(account, accounts, store, keys, say);
  const api = new MediaApi(media, accounts, keys);
  new SourceAccounts(api, media, store);
  new Devices(api, store);

  servePolicies(site);
  new LogServer(site, keys, join(dataFolder, 'logs'));
  return { account, media, site };
}
