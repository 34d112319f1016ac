import { isJsonObject } from '../base/json';
import { integer, orElse, record } from '../base/json-readers';
import { maskSecrets } from '../base/mask-secrets';
import { HostError } from '../host/host';
import { logcatd } from '../host/log';
import { externalSubtitles } from './external-subtitles';
import { GlobalSettings } from './global-settings';
import type { MediaMap } from './media-map';
import { onlineSubtitles } from './online-subtitles';
import type { PlayAddresses } from './play-address';
import { playLists } from './play-list';
import { playUrlInfos } from './play-url-info';
import type { PlayerServices } from './player-services';
import { smartSkip } from './smart-skip';
import { subtitleUpload } from './subtitle-upload';
import { watchHistory } from './watch-history';

type Callback = (args: MediaMap) => unknown;

/** Answers the questions of a player. Whatever it does not know fails with "not_implemented". */
export function answerPlayer(callbacks: Readonly<Record<string, Callback>>) {
  return async (method: string, args: unknown): Promise<unknown> => {
    logcatd(method);
    const callback = Object.hasOwn(callbacks, method) ? callbacks[method] : null;
    if (!callback) throw new HostError('not_implemented', `Method ${method} not implemented`);
    if (!isJsonObject(args)) throw new HostError('error', `${method}: a map is expected`);
    try {
      return await callback(args);
    } catch (error) {
      throw fitForHost(error);
    }
  };
}

/** The host shows and logs the text of a failure, in which an address with a token may stand. */
function fitForHost(error: unknown): HostError {
  const { code, details } = error instanceof HostError ? error : { code: 'error', details: null };
  const text = error instanceof Error ? error.message : String(error);
  return new HostError(code, maskSecrets(text), details);
}

/**
 * What the host's player asks while it plays a file of the library: a line for each question. It
 * goes on without those that have no line.
 */
export function libraryCallbacks(
  services: PlayerServices,
  addresses: PlayAddresses,
): Readonly<Record<string, Callback>> {
  const { getHistory, saveHistory } = watchHistory(services);
  return {
    getPlayUrl: addresses.getPlayUrl,
    getDeviceConnection: addresses.getDeviceConnection,
    ...playUrlInfos(services, addresses, GlobalSettings),
    ...playLists(services),
    getHistory,
    saveHistory: (args) => {
      void saveHistory(args);
      return null;
    },
    ...externalSubtitles(services),
    ...onlineSubtitles(services),
    ...subtitleUpload(services),
    ...smartSkip(services),
    onPlayerInfo: handlePlayerInfo,
  };
}

const playerInfo = record({
  code: orElse(integer, 0),
  arg1: orElse(integer, 0),
  arg2: orElse(integer, 0),
});

/** What the player says of its decoders goes to the log. */
export function handlePlayerInfo(args: MediaMap): null {
  const { code, arg1, arg2 } = playerInfo(args);
  logcatd(`QLX onPlayerInfo: ${describe(code, arg1, arg2)}`);
  return null;
}

function describe(code: number, arg1: number, arg2: number): string {
  if (code === 414) return `Dolby Vision active profile=${arg1}`;
  if (code === 416) return `decoder downgrade stage=${arg1} profile=${arg2}`;
  if (code === 805) return 'hardware→software decode fallback';
  return `code=${code} arg1=${arg1} arg2=${arg2}`;
}
