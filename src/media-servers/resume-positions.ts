import type { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import type { UserData } from './emby-item';
import { baseAddress } from './media-server-compat';
import { millisecondsOf } from './ticks';

interface Stop {
  /** In milliseconds. */
  readonly position: number;
  /** By the phone's clock. */
  readonly at: number;
  /** What the server kept when nobody else had played it since; null: it has not said so yet. */
  readonly kept: string | null;
}

/**
 * Where playing stopped on this phone: known here at once, at the server only after its report, which
 * forgets the first minutes of a film. Each user of each server has positions of his own.
 */
export class ResumePositions {
  readonly #stops = new Map<string, Stop>();

  /** Where to go on, in milliseconds. What was watched elsewhere since then counts. */
  resume(connection: EmbyConnectionEntity, itemId: string, data: UserData | null): number {
    const stop = this.#stops.get(keyOf(connection, itemId));
    return stop && isLast(stop, data) ? stop.position : millisecondsOf(data?.PlaybackPositionTicks);
  }

  /**
   * Answers what to call with all that the server keeps of the item once it has heard of the stop; not
   * at all when it cannot be asked: nobody knows what it has heard of the film before it went away.
   */
  stop(
    connection: EmbyConnectionEntity,
    itemId: string,
    position: number,
  ): (data: UserData | null) => void {
    const key = keyOf(connection, itemId);
    const stop: Stop = { position, at: Date.now(), kept: null };
    this.#stops.set(key, stop);
    return (data) => {
      if (this.#stops.get(key) === stop) this.#stops.set(key, { ...stop, kept: textOf(data) });
    };
  }

  forget(connection: EmbyConnectionEntity, itemId: string): void {
    this.#stops.delete(keyOf(connection, itemId));
  }
}

/** Nobody has played it since, here or elsewhere. */
function isLast({ kept, at }: Stop, data: UserData | null): boolean {
  if (kept !== null) return kept === textOf(data);
  return !(Date.parse(data?.LastPlayedDate ?? '') > at);
}

/** Changes with whatever is played, here or elsewhere. */
function textOf(data: UserData | null): string {
  const { PlaybackPositionTicks, Played, LastPlayedDate } = data ?? {};
  return JSON.stringify([PlaybackPositionTicks ?? 0, Played ?? false, LastPlayedDate ?? null]);
}

function keyOf(connection: EmbyConnectionEntity, itemId: string): string {
  return `${baseAddress(connection)}|${connection.userId}|${itemId}`;
}
