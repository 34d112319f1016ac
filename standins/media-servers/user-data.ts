import type { Store } from '../frame/store';
import type { ServedItem } from './served-items';

export const TICKS = 10_000_000;

export interface KeptForUser {
  /** In ticks of 100 ns. */
  readonly position: number;
  readonly isPlayed: boolean;
  readonly playCount: number;
  readonly isFavorite: boolean;
  readonly playedAt: number | null;
}

const nothing: KeptForUser = {
  position: 0,
  isPlayed: false,
  playCount: 0,
  isFavorite: false,
  playedAt: null,
};

/** Beyond this part of it a film counts as played, and begins anew. */
const WATCHED = 0.9;

/** Before this part of it nobody has begun. */
const BEGUN = 0.05;

/** What the server keeps of its items for the user: favourites, and where he stopped. */
export class UserItems {
  constructor(
    private readonly store: Store,
    private readonly server: string,
  ) {}

  of({ number }: ServedItem): KeptForUser {
    return this.store.get<KeptForUser>('server-item', this.server, `${number}`) ?? nothing;
  }

  change(item: ServedItem, change: Partial<KeptForUser>): void {
    const value = { ...this.of(item), ...change };
    this.store.put('server-item', this.server, `${item.number}`, value);
  }

  /** Without a position it was watched to its end. */
  stopAt(item: ServedItem, position: number | undefined): void {
    const share = position === undefined ? 1 : position / (item.seconds * TICKS);
    const isPlayed = share > WATCHED;
    const kept = isPlayed || share < BEGUN ? 0 : position;
    this.change(item, { isPlayed, position: kept, playedAt: Date.now() });
  }
}
