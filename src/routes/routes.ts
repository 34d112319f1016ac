/*
 * Declares the pages of the app as typed route values built by route(). The type parameters give
 * the arguments a page receives, the result it closes with, and what a caller has to pass when
 * that is less; the object after the name holds the defaults that fill the gap. Several pages
 * share one interface and one default object, so a change there reaches all of them. Each string
 * must equal the name of its constant, which the route test checks.
 */
import { route } from '../app/route';
import type { UserCollectionDetailVo, UserCollectionVo } from '../backend/collections';
import type { Episode } from '../backend/episodes';
import type { BelongsCollection } from '../backend/title-lookup';
import type { UserInfo } from '../backend/user-info';
import type { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import type { ScraperMusicEntity } from '../database/music/scraper-music-entity';

/** The kind of library for which a source is added or browsed. */
export type ContentType = 'video' | 'music';
/**
 * EmbyShowRoute, EmbySearchRoute and EmbyListRoute take this value, so the same routes cover all
 * three kinds of server.
 */
export type ServiceType = 'emby' | 'jellyfin' | 'flybull';

/**
 * The defaults pair isEdit false with a null connectionId, as there is no connection yet when one
 * is added. To edit, a caller passes both, as in { isEdit: true, connectionId: 'x' }.
 */
interface AddConnectionArgs {
  isEdit: boolean;
  connectionId: string | null;
}
export interface AddShareArgs extends AddConnectionArgs {
  contentType: ContentType;
}
/**
 * The default objects stay unexported, because the route test walks over the runtime exports of
 * this module and expects a routeName on each.
 */
const addServer = { isEdit: false, connectionId: null };
const addShare: AddShareArgs = { ...addServer, contentType: 'video' };

/** Arguments of the pages that browse a source; the file explorer gets them. */
export interface BrowseArgs {
  isScraper: boolean;
  isdelete: boolean;
  contentType: ContentType;
}
export interface BrowseShareArgs extends BrowseArgs {
  connectionId: string;
}
/**
 * The intersection makes connectionId required again after Partial made it optional. It has to be,
 * since browse holds no default for it.
 */
type GivenShare = Partial<BrowseShareArgs> & { connectionId: string };
const browse: BrowseArgs = { isScraper: false, isdelete: false, contentType: 'video' };

interface DriveLoginArgs {
  isScraper: boolean;
  contentType: ContentType;
}
/**
 * isScraper has to be given, since driveLogin supplies only contentType.
 */
type GivenDriveLogin = Partial<DriveLoginArgs> & { isScraper: boolean };
/**
 * Without "as const" the value would widen to string, which does not fit ContentType.
 */
const driveLogin = { contentType: 'video' } as const;

export interface ListContentArgs {
  mediaType: string;
  title: string;
  genreId: number | null;
  /**
   * The order counts when routes are compared: [1, 2] and [2, 1] make two different routes.
   */
  genreIds: number[] | null;
  scraperType: string | null;
  connectionId: string | null;
  isAddCollection: boolean;
  collectionId: number | null;
  isShowBack: boolean;
  personId: string | null;
}
/**
 * Holds neither mediaType nor title, which is why ListContentRoute asks its callers for these two.
 * The type is Partial, so the compiler does not report a field that is missing here; a new
 * optional argument needs its default added by hand.
 */
const listContent: Partial<ListContentArgs> = {
  genreId: null,
  genreIds: null,
  scraperType: null,
  connectionId: null,
  isAddCollection: false,
  collectionId: null,
  isShowBack: false,
  personId: null,
};

export const LoadingRoute = route('LoadingRoute');
/** The library cannot be read; it is the only page then. */
export const DatabaseFailureRoute = route('DatabaseFailureRoute');
export const LoginRoute = route('LoginRoute');
export const MainRoute = route<{ userInfo: UserInfo }>('MainRoute');
export const VerifyCodeRoute = route('VerifyCodeRoute');
export const WechatBindRoute = route<{ wechatCode: string; openId: string }>('WechatBindRoute');
/**
 * The third type repeats the arguments with contentType optional; a call without it opens the page
 * for video.
 */
export const AddDeviceRoute = route<
  { contentType: ContentType },
  void,
  { contentType?: ContentType }
>('AddDeviceRoute', { contentType: 'video' });
export const DeviceControlRoute = route('DeviceControlRoute');
/**
 * The SMB, NFS and WebDAV pages take the same arguments. AddSmbRoute({ isEdit: true, connectionId:
 * 'x' }) still gets contentType 'video' from addShare.
 */
export const AddSmbRoute = route<AddShareArgs, void, Partial<AddShareArgs>>(
  'AddSmbRoute',
  addShare,
);
export const AddNfsRoute = route<AddShareArgs, void, Partial<AddShareArgs>>(
  'AddNfsRoute',
  addShare,
);
export const AddWebDavRoute = route<AddShareArgs, void, Partial<AddShareArgs>>(
  'AddWebDavRoute',
  addShare,
);
/**
 * The server pages know no contentType, so they take addServer instead of addShare.
 */
export const AddEmbyRoute = route<AddConnectionArgs, void, Partial<AddConnectionArgs>>(
  'AddEmbyRoute',
  addServer,
);
export const AddJellyfinRoute = route<AddConnectionArgs, void, Partial<AddConnectionArgs>>(
  'AddJellyfinRoute',
  addServer,
);
export const AddFlybullRoute = route<AddConnectionArgs, void, Partial<AddConnectionArgs>>(
  'AddFlybullRoute',
  addServer,
);
/**
 * Only serviceType may be left out, and it then becomes 'emby'. For a server of another kind the
 * caller has to name it, or the page is told the wrong kind.
 */
export const EmbyShowRoute = route<
  { connectionId: string; serviceType: ServiceType },
  void,
  { connectionId: string; serviceType?: ServiceType }
>('EmbyShowRoute', { serviceType: 'emby' });
/**
 * Takes the whole connection row, where EmbyShowRoute takes only an id.
 */
export const EmbyDetailRoute = route<{ itemId: string; connection: EmbyConnectionEntity }>(
  'EmbyDetailRoute',
);
/**
 * connectionId says which share is browsed; the drive pages below use BrowseArgs, which has no
 * such field.
 */
export const SambaShowRoute = route<BrowseShareArgs, void, GivenShare>('SambaShowRoute', browse);
export const NfsShowRoute = route<BrowseShareArgs, void, GivenShare>('NfsShowRoute', browse);
export const WebDavShowRoute = route<BrowseShareArgs, void, GivenShare>('WebDavShowRoute', browse);
export const Pan115LoginRoute = route<DriveLoginArgs, void, GivenDriveLogin>(
  'Pan115LoginRoute',
  driveLogin,
);
export const Pan115ShowRoute = route<BrowseArgs, void, Partial<BrowseArgs>>(
  'Pan115ShowRoute',
  browse,
);
export const Pan123LoginRoute = route<DriveLoginArgs, void, GivenDriveLogin>(
  'Pan123LoginRoute',
  driveLogin,
);
export const Pan123ShowRoute = route<BrowseArgs, void, Partial<BrowseArgs>>(
  'Pan123ShowRoute',
  browse,
);
export const PanGuangyaLoginRoute = route<DriveLoginArgs, void, GivenDriveLogin>(
  'PanGuangyaLoginRoute',
  driveLogin,
);
export const PanGuangyaShowRoute = route<BrowseArgs, void, Partial<BrowseArgs>>(
  'PanGuangyaShowRoute',
  browse,
);
/**
 * There are no defaults here, unlike at Pan115LoginRoute: the caller gives both isScraper and
 * contentType. The same holds for AliyunLoginRoute.
 */
export const BaiduLoginRoute = route<DriveLoginArgs>('BaiduLoginRoute');
export const BaiduShowRoute = route<BrowseArgs, void, Partial<BrowseArgs>>(
  'BaiduShowRoute',
  browse,
);
export const AliyunLoginRoute = route<DriveLoginArgs>('AliyunLoginRoute');
export const AliyunShowRoute = route<BrowseArgs, void, Partial<BrowseArgs>>(
  'AliyunShowRoute',
  browse,
);
export const LocalFileShowRoute = route<BrowseArgs, void, Partial<BrowseArgs>>(
  'LocalFileShowRoute',
  browse,
);
export const SearchRoute = route<
  { isAddMode: boolean; collectionId: number | null },
  void,
  { isAddMode?: boolean; collectionId?: number | null }
>('SearchRoute', { isAddMode: false, collectionId: null });
export const MusicSearchRoute = route('MusicSearchRoute');
/**
 * serviceType has no default here, unlike at EmbyShowRoute, so the caller must pass it on.
 */
export const EmbySearchRoute = route<{ connectionId: string; serviceType: ServiceType }>(
  'EmbySearchRoute',
);
export const FavoriteRoute = route('FavoriteRoute');
export const HistoryRoute = route('HistoryRoute');
export const ListContentRoute = route<
  ListContentArgs,
  void,
  Partial<ListContentArgs> & { mediaType: string; title: string }
>('ListContentRoute', listContent);
export const EmbyListRoute = route<{
  connectionId: string;
  parentId: string;
  title: string;
  mediaType: string;
  serviceType: ServiceType;
}>('EmbyListRoute');
/**
 * The map is keyed by number, and a Map does not convert keys: a lookup with an id held as text
 * finds nothing.
 */
export const CollectionListRoute = route<{
  belongsToCollectionList: BelongsCollection[];
  belongsToCollectionMap: Map<number, ScraperMediaEntity[]>;
}>('CollectionListRoute');
export const MediaDetailRoute = route<{ mediaEntity: ScraperMediaEntity }>('MediaDetailRoute');
/**
 * Only seasonNumber may be left out and is then null; the episodes must be passed even when the
 * list is empty.
 */
export const MediaDownloadRoute = route<
  { media: ScraperMediaEntity; episodes: Episode[]; seasonNumber: number | null },
  void,
  { media: ScraperMediaEntity; episodes: Episode[]; seasonNumber?: number | null }
>('MediaDownloadRoute', { seasonNumber: null });
export const DownloadManagementRoute = route('DownloadManagementRoute');
export const QZLogManagementRoute = route('QZLogManagementRoute');
export const EmbyHistoryRoute = route<{ connection: EmbyConnectionEntity }>('EmbyHistoryRoute');
export const WebRoute = route<{ url: string; title: string }>('WebRoute');
/** Closed with what the code says. */
export const QRViewScannerRoute = route<object, string>('QRViewScannerRoute');
export const AboutUsRoute = route('AboutUsRoute');
/** Answers whether the user agrees; nothing when the page was left by the back key. */
export const CheckRightRoute = route<{ type: 'storage' | 'camera' }, boolean>('CheckRightRoute');
export const MovieCollectionRoute = route<{
  collection: BelongsCollection;
  mediaList: ScraperMediaEntity[];
}>('MovieCollectionRoute');
/** Closed with the row as it is after the match was corrected. */
export const EditMediaRoute = route<{ mediaEntity: ScraperMediaEntity }, ScraperMediaEntity>(
  'EditMediaRoute',
);
/** Closed with the song as it is after the correction. */
export const EditMusicRoute = route<{ musicEntity: ScraperMusicEntity }, ScraperMusicEntity>(
  'EditMusicRoute',
);
/** Closed with the row that the file would become under the title that was picked. */
export const SearchResultRoute = route<
  {
    mediaEntity: ScraperMediaEntity;
    title: string;
    tmdbId: string;
    doubanId: string;
    mediaType: string;
  },
  ScraperMediaEntity
>('SearchResultRoute');
/**
 * From here down to UserCollectionListRoute the pages take no arguments.
 */
export const MediaDataShowRoute = route('MediaDataShowRoute');
export const MusicDataShowRoute = route('MusicDataShowRoute');
export const PlayerSettingRoute = route('PlayerSettingRoute');
export const SubtitleAudioSettingRoute = route('SubtitleAudioSettingRoute');
export const GeneralSettingRoute = route('GeneralSettingRoute');
export const LoginDeviceManageRoute = route('LoginDeviceManageRoute');
export const PreferenceSettingRoute = route('PreferenceSettingRoute');
export const WatchModeSettingRoute = route('WatchModeSettingRoute');
export const MineWelfareRoute = route('MineWelfareRoute');
export const UserCollectionListRoute = route('UserCollectionListRoute');
export const UserCollectionDetailRoute = route<{ collection: UserCollectionDetailVo }>(
  'UserCollectionDetailRoute',
);
/** Closed with all of them in their new order. */
export const EditCollectionSortRoute = route<
  { collections: UserCollectionDetailVo[] },
  UserCollectionVo[]
>('EditCollectionSortRoute');
