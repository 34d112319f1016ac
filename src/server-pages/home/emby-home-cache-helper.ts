import { forgetKeys } from '../../app/forget-keys';
import { isOlder } from '../../base/is-older';
import { toJsonText } from '../../base/json';
import { integer, list, type RecordOf, record, required, text } from '../../base/json-readers';
import { errorText } from '../../base/mask-secrets';
import { host } from '../../host/current';
import { EmbyItem } from '../../media-servers/emby-item';
import type { ServiceType } from '../../routes/routes';

const items = required(list(EmbyItem));
const homeContent = record({
  timestamp: required(integer),
  myMediaItems: items,
  continueWatchingItems: items,
  latestItems: required(list(items)),
  /** Servers of two kinds can have the same id. Older versions did not write it. */
  serviceType: text,
});
export type HomeContent = Omit<RecordOf<typeof homeContent>, 'timestamp' | 'serviceType'>;

interface Server {
  readonly connectionId: string;
  readonly serviceType: ServiceType;
}

const DAY = 24 * 60 * 60 * 1000;
const KEY = 'emby_home_cache_';
const keyOf = ({ connectionId }: Server) => KEY + connectionId;

/** The home page of each server as it was last seen, for a day. Never fails. */
export const EmbyHomeCacheHelper = {
  async saveHomeCache(server: Server, content: HomeContent): Promise<void> {
    try {
      const stored = {
        timestamp: Date.now(),
        myMediaItems: content.myMediaItems.map(filled),
        continueWatchingItems: content.continueWatchingItems.map(filled),
        latestItems: content.latestItems.map((row) => row.map(filled)),
        serviceType: server.serviceType,
      };
      await host().preferences.set(keyOf(server), toJsonText(stored));
    } catch (error) {
      console.error(`Error saving Emby home cache: ${errorText(error)}`);
    }
  },

  async getHomeCache(server: Server): Promise<HomeContent | null> {
    try {
      const stored = await host().preferences.get<string>(keyOf(server));
      if (stored === null) return null;
      const { timestamp, serviceType, ...content } = homeContent(JSON.parse(stored));
      const isOwn = serviceType === null || serviceType === server.serviceType;
      return isOwn && !isOlder(timestamp, DAY) ? content : null;
    } catch (error) {
      console.error(`Error loading Emby home cache: ${errorText(error)}`);
      return null;
    }
  },

  forgetAll: () => forgetKeys(KEY),
};

/** An item has over a hundred fields, and few values; reading them all back would take its time. */
function filled(item: EmbyItem): object {
  return Object.fromEntries(Object.entries(item).filter(([, value]) => value !== null));
}
