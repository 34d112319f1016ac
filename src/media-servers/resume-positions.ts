import type { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import type { UserData } from './emby-item';
import { baseAddress } from './media-server-compat';
import { millisecondsOf } from './ticks';

/** Some servers also date the stop itself; in milliseconds. */
const CLOCKS_DIFFER = 60_000;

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

  /**
   * Where to go on, in milliseconds. What was watched elsewhere since then counts. `now` is what the
   * server keeps; null when it does not say so in time, and `before` is all that is known of it.
   */
  resume(
    connection: EmbyConnectionEntity,
    itemId: string,
    now: UserData | null,
    before: UserData | null = null,
  ): number {
    const stop = this.#stops.get(keyOf(connection, itemId));
    if (stop && !isPlayedSince(stop, now, before)) return stop.position;
    return millisecondsOf((now ?? before)?.PlaybackPositionTicks);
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

/** While the server has not said what it kept after the stop, or keeps now, its dates have to do. */
function isPlayedSince(stop: Stop, now: UserData | null, before: UserData | null): boolean {
  if (stop.kept !== null && now) return stop.kept !== textOf(now);
  return Date.parse((now ?? before)?.LastPlayedDate ?? '') > stop.at + CLOCKS_DIFFER;
}

/** Changes with whatever is played, here or elsewhere. */
function textOf(data: UserData | null): string {
  const { PlaybackPositionTicks, Played, LastPlayedDate } = data ?? {};
  return JSON.stringify([PlaybackPositionTicks ?? 0, Played ?? false, LastPlayedDate ?? null]);
}

function keyOf(connection: EmbyConnectionEntity, itemId: string): string {
  return `${baseAddress(connection)}|${connection.userId}|${itemId}`;
}
