import { isJsonObject } from '../../base/json';
import { host } from '../../host/current';
import { HostError } from '../../host/host';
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
  /** By their keys; null for one that cannot be read. */
  async read(): Promise<Map<string, Waiting | null>> {
    const names = await host().preferences.keys(KEY);
    const rows = names.length > 0 ? await readRows(names) : {};
    return new Map(
      names.map((name) => {
        const [key, row] = [name.slice(KEY.length), rows[name]];
        return [key, isWaiting(row) && keyOf(row) === key ? row : null];
      }),
    );
  },
  keep: (waiting: Waiting) => host().preferences.set(KEY + keyOf(waiting), waiting),
  forget: (key: string) => host().preferences.remove(KEY + key),
};

/** The host answers none of them when it cannot read one: that one is then left out. */
async function readRows(names: readonly string[]): Promise<Record<string, unknown>> {
  try {
    return await host().preferences.getMany(names);
  } catch (error) {
    // That says nothing about the rows.
    if (error instanceof HostError && error.code === 'disconnected') throw error;
    if (names.length === 1) return {};
    return Object.assign({}, ...(await Promise.all(names.map((name) => readRows([name])))));
  }
}

const isRecordOrNull = (change: unknown) => change === null || isJsonObject(change);
const isChange: Record<Subject, (change: unknown) => boolean> = {
  heart: isRecordOrNull,
  songHeart: isRecordOrNull,
  position: isRecordOrNull,
  playedSong: isRecordOrNull,
  title: (change) => isJsonObject(change) && isJsonObject(change.media),
  folders: Array.isArray,
  account: isJsonObject,
};

function isWaiting(row: unknown): row is Waiting {
  if (!isJsonObject(row) || !Object.hasOwn(isChange, String(row.subject))) return false;
  return isChange[row.subject as Subject](row.change);
}
