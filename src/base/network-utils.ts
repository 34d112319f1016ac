import { host } from '../host/current';
import type { NetworkKind, Unsubscribe } from '../host/host';

function isNone(kinds: readonly NetworkKind[]): boolean {
  return kinds.every((kind) => kind === 'none');
}

export const NetworkUtils = {
  /** When the phone does not know, the network is worth a try. */
  async isOffline(): Promise<boolean> {
    try {
      return isNone(await host().network.kinds());
    } catch {
      return false;
    }
  },

  /** Called at each change of the connection, with true when it is gone. */
  onOfflineChanged(listener: (offline: boolean) => void): Unsubscribe {
    return host().network.onChange((kinds) => listener(isNone(kinds)));
  },
};
