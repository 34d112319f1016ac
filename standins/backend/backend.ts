import { join } from 'node:path';
import { StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import { AccountApi } from './account-api';
import { Accounts } from './accounts';
import { type Keys, tokenExpired } from './checks';
import { Collections } from './collections';
import { Devices } from './devices';
import { History } from './history';
import { Library } from './library';
import { LogServer } from './log-server';
import { MediaApi } from './media-api';
import { serveMetadata } from './metadata';
import { Music } from './music';
import { servePages } from './pages';
import { servePictures } from './pictures/pictures';
import { servePolicies } from './policies';
import { SourceAccounts } from './source-accounts';
import { Subtitles } from './subtitles';
import { Titles } from './titles/titles';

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
  const titles = new Titles(store);

  new AccountApi(account, accounts, store, keys, say);
  const api = new MediaApi(media, accounts, keys);
  new SourceAccounts(api, media, store);
  new Devices(api, store);
  const collections = new Collections(api, store);
  new Library(api, store, titles, (user, collectionId, reports) => {
    const items = reports.map(({ path, mediaId, mediaType, scraperType }) => ({
      collectionId,
      mediaId: Number(mediaId) || null,
      mediaType,
      sourceType: scraperType,
      path,
    }));
    collections.addItems('collection', user, collectionId, items);
  });
  new History(api, store);
  new Music(api, store);
  new Subtitles(api, media, store, titles);
  serveMetadata(api, titles);
  servePages(api, media, store, titles);
  servePictures(media, titles);

  servePolicies(site);
  new LogServer(site, keys, join(dataFolder, 'logs'));
  return { account, media, site };
}
