import { errorText } from '../../base/mask-secrets';
import { logcatd } from '../../host/log';
import type { ConnectedSource, RemovalServices } from './source-kind';
import { sourceKind } from './source-kinds';

interface Services extends RemovalServices {
  /** Ends what is being scanned from this source. */
  stopScans(type: string, connectionId: string): void;
}

/** Takes sources off the phone, with all that was scanned from them. */
export class SourceRemoval {
  /** By the user, since his login. */
  readonly #removed = new Set<string>();

  constructor(private readonly services: Services) {}

  hasRemoved(type: string, connectionId: string): boolean {
    return this.#removed.has(`${type}/${connectionId}`);
  }

  /** The user wants it; fails when the backend has to hear of it first and cannot. */
  async remove({ kind, id }: ConnectedSource): Promise<void> {
    this.services.stopScans(kind.type, id);
    await kind.remove?.(id, this.services, true);
    this.#removed.add(`${kind.type}/${id}`);
  }

  /**
   * Another device of the user has removed it; nothing is asked, and nothing ever fails. Answers
   * whether it is gone.
   */
  async removeConnectionById(type: string, connectionId: string): Promise<boolean> {
    const kind = sourceKind(type);
    try {
      this.services.stopScans(type, kind?.family === 'drive' ? '' : connectionId);
      await kind?.remove?.(connectionId, this.services, false);
      return true;
    } catch (error) {
      logcatd(`移除设备失败: ${errorText(error)}`);
      return false;
    }
  }
}
