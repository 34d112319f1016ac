import type { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import type { UserData } from './emby-item';
import { baseAddress } from './media-server-compat';
import { millisecondsOf } from './ticks';

interface Stop {
  /** In milliseconds. */
  readonly position: number;
  /** What the server kept when nobody else had played it since; null: it is just being told. */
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
    const isLast = stop && (stop.kept === null || stop.kept === textOf(data));
    return isLast ? stop.position : millisecondsOf(data?.PlaybackPositionTicks);
  }

  /** Answers what to call with all that the server keeps of the item once it has heard of the stop. */
  stop(
    connection: EmbyConnectionEntity,
    itemId: string,
    position: number,
  ): (data: UserData | null) => void {
    const key = keyOf(connection, itemId);
    const stop: Stop = { position, kept: null };
    this.#stops.set(key, stop);
    return (data) => {
      if (this.#stops.get(key) === stop) this.#stops.set(key, { position, kept: textOf(data) });
    };
  }

  forget(connection: EmbyConnectionEntity, itemId: string): void {
    this.#stops.delete(keyOf(connection, itemId));
  }
}

/** Changes with whatever is played, here or elsewhere. */
function textOf(data: UserData | null): string {
  const { PlaybackPositionTicks, Played, LastPlayedDate } = data ?? {};
  return JSON.stringify([PlaybackPositionTicks ?? 0, Played ?? false, LastPlayedDate ?? null]);
}

function keyOf(connection: EmbyConnectionEntity, itemId: string): string {
  return `${baseAddress(connection)}|${connection.userId}|${itemId}`;
}
