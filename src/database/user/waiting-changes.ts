import { host } from '../../host/current';
import type { ScraperMediaEntity } from '../library/scraper-media-entity';
import type { FolderRecord, PlayedTrack, PlayedVideo } from './backend-mirror';

/** The account to which a file or source belongs, as the backend files it. */
export interface AccountPlace {
  readonly type: string;
  readonly account: string;
}

/** What can wait, by its subject. Null: it was taken away, forgotten, removed. */
export interface Changes {
  heart: AccountPlace | null;
  songHeart: AccountPlace | null;
  position: PlayedVideo | null;
  playedSong: PlayedTrack | null;
  /** The whole row: after a log-out it would be nowhere else. */
  title: { readonly account: string; readonly media: ScraperMediaEntity };
  /** Those that he chose together. */
  folders: readonly FolderRecord[];
  /** Its login stands in the source's own table, and never here. */
  account: AccountPlace & {
    readonly name: string | null;
    readonly isRemoved?: true;
    /** Another name or login of a source that was there before: it brings no removed one back. */
    readonly isEdit?: boolean;
  };
}
export type Subject = keyof Changes;

export interface Waiting<S extends Subject = Subject> {
  readonly subject: S;
  /** The media path key; of an account its type and id, of chosen folders those of the first. */
  readonly name: string;
  readonly change: Changes[S];
  /** When the user did it. */
  readonly at: number;
  /** At how many starts of the app the server has said no. */
  readonly refusals: number;
}

export const keyOf = ({ subject, name }: Pick<Waiting, 'subject' | 'name'>) => `${subject} ${name}`;

const KEY = 'outbox/';

/** Each has a preference of its own: a heart must not write a thousand others anew. */
export const keptChanges = {
  async read(): Promise<Waiting[]> {
    const { preferences } = host();
    const keys = await preferences.keys(KEY);
    return keys.length > 0 ? (Object.values(await preferences.getMany(keys)) as Waiting[]) : [];
  },
  keep: (waiting: Waiting) => host().preferences.set(KEY + keyOf(waiting), waiting),
  forget: (key: string) => host().preferences.remove(KEY + key),
};
