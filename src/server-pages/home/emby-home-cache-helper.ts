import { forgetKeys } from '../../app/forget-keys';
import { isOlder } from '../../base/is-older';
import { toJsonText } from '../../base/json';
import { integer, list, type RecordOf, record, required } from '../../base/json-readers';
import { errorText } from '../../base/mask-secrets';
import { host } from '../../host/current';
import { EmbyItem } from '../../media-servers/emby-item';

const items = required(list(EmbyItem));
const homeContent = record({
  timestamp: required(integer),
  myMediaItems: items,
  continueWatchingItems: items,
  latestItems: required(list(items)),
});
export type HomeContent = Omit<RecordOf<typeof homeContent>, 'timestamp'>;

const DAY = 24 * 60 * 60 * 1000;
const KEY = 'emby_home_cache_';
const keyOf = (connectionId: string) => KEY + connectionId;

/** The home page of each server as it was last seen, for a day. Never fails. */
export const EmbyHomeCacheHelper = {
  async saveHomeCache(connectionId: string, content: HomeContent): Promise<void> {
    try {
      const stored = {
        timestamp: Date.now(),
        myMediaItems: content.myMediaItems.map(filled),
        continueWatchingItems: content.continueWatchingItems.map(filled),
        latestItems: content.latestItems.map((row) => row.map(filled)),
      };
      await host().preferences.set(keyOf(connectionId), toJsonText(stored));
    } catch (error) {
      console.error(`Error saving Emby home cache: ${errorText(error)}`);
    }
  },

  async getHomeCache(connectionId: string): Promise<HomeContent | null> {
    try {
      const text = await host().preferences.get<string>(keyOf(connectionId));
      if (text === null) return null;
      const { timestamp, ...content } = homeContent(JSON.parse(text));
      return isOlder(timestamp, DAY) ? null : content;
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
