import type { AppEventBus } from '../../app/events';
import type { Route } from '../../app/route';
import type { AccountBody } from '../../backend/source-accounts';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ContentType } from '../../routes/routes';
import type {
  Availability,
  MediaSourceAvailabilityService,
} from './media-source-availability-service';

/** The phone itself, a cloud drive, a share on the network, a media server. */
export type SourceFamily = 'phone' | 'drive' | 'share' | 'server';

/** What can be connected. Pages that show or keep sources are loops over these. */
export interface SourceKind {
  /** Stands in library rows, tasks and trackers, and names the kind at the backend. */
  readonly type: string;
  readonly family: SourceFamily;
  readonly label: string;
  readonly icon: string;
  /** Over its connections in the list of sources, where that is not the label. */
  readonly heading?: string;
  /** Why its films cannot be downloaded; without it they can. */
  readonly noDownloads?: string;

  /** One at most, except for shares and servers. */
  connected(repository: DatabaseRepository): Promise<readonly ConnectedSource[]>;
  /** Where one is added: a drive's login, a form for the others. The phone is always there. */
  add?(contentType: ContentType): Route;
  edit?(connectionId: string): Route;
  browse(connectionId: string, how: BrowseMode): Route;

  /**
   * Takes one off the phone, with its films. When the user does it, the backend hears of it first;
   * when one of his other devices did, it knows already.
   */
  remove?(connectionId: string, services: RemovalServices, isByUser: boolean): Promise<void>;
  /** Tells pages that read its connections of a change, where these are shown by themselves. */
  readonly event?: new () => object;
  /** Connects what the backend keeps of one; null when that is too little. */
  restore?(repository: DatabaseRepository, account: KeptAccount): Promise<Restored | null>;
}

export interface BrowseMode {
  /** The folders chosen there leave the library instead of being scanned. */
  readonly isdelete: boolean;
  readonly contentType: ContentType;
  /** False: nothing is chosen there; who looks into a drive may only want to see or play. */
  readonly isScraper?: boolean;
}

export interface ConnectedSource {
  readonly kind: SourceKind;
  /** Of the connection; empty where there can be only one. */
  readonly id: string;
  readonly name: string;
  /** Where it is, or who is logged in there. */
  readonly detail: string;
  check?(availability: MediaSourceAvailabilityService): Promise<Availability>;
  /** Asked before it is removed; the phone itself stays. */
  readonly removalQuestion?: string;
  /** All that another phone of the user needs for it; null while its account has no id. */
  backup?(): Promise<AccountBody | null>;
}

export interface RemovalServices {
  readonly repository: DatabaseRepository;
  readonly events: Pick<AppEventBus, 'fire'>;
}

export const NO_DOWNLOADS = '暂不支持下载该类型的视频';

/** A source as the backend keeps it. */
export interface KeptAccount {
  readonly appUserId: string | null;
  readonly accountName: string | null;
  /** The object behind `configInfo`. */
  readonly config: Record<string, unknown>;
  /** When the backend told of it; what has changed here since is newer. */
  readonly listedAt: number;
}

export interface Restored {
  /** The list of sources has changed. */
  readonly isNew: boolean;
  /** Its connection is other than before. */
  readonly isChanged?: boolean;
  /** What was scanned from it can be fetched, too. */
  readonly isUsable: boolean;
}
