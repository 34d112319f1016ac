import type { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import { baseAddress } from './media-server-compat';

/**
 * Where playing stopped, in milliseconds: known here at once, at the server only after its report.
 * Each user of each server has positions of his own.
 */
export class ResumePositions {
  readonly #positions = new Map<string, number>();

  get(connection: EmbyConnectionEntity, itemId: string): number | null {
    return this.#positions.get(keyOf(connection, itemId)) ?? null;
  }

  set(connection: EmbyConnectionEntity, itemId: string, position: number): void {
    this.#positions.set(keyOf(connection, itemId), position);
  }

  forget(connection: EmbyConnectionEntity, itemId: string): void {
    this.#positions.delete(keyOf(connection, itemId));
  }
}

function keyOf(connection: EmbyConnectionEntity, itemId: string): string {
  return `${baseAddress(connection)}|${connection.userId}|${itemId}`;
}
