/*
 * Turns a route into its page and loads the code of a page only when somebody needs it. The table
 * is written by export names; codeOf turns it into a map by routeName, since a Route carries its
 * name and not its export. findPage answers from loaded if the code has come, else starts it
 * through load, and gives names without an entry to unfinishedPage. preloadPages goes through the
 * same load, so what it has fetched is found by findPage without waiting.
 */
import type { AnyPage, Page } from '../app/page';
import type { Route, RouteType } from '../app/route';
import * as musicRoutes from '../routes/music-routes';
import * as routes from '../routes/routes';
import { unfinishedPage } from './unfinished-page';

/**
 * The keys are the export names, such as LoginRoute, not the names that routes carry at run time.
 * Both modules share this one object, so an export that stood in both would be taken from
 * musicRoutes, which is spread last.
 */
const all = { ...routes, ...musicRoutes };
type AllRoutes = typeof all;

/**
 * A page that understands the arguments of the route and answers what it promises. Its code is loaded
 * when the page is first opened, or before, while the app is idle.
 */
type PageCode<Type> =
  // biome-ignore lint/suspicious/noExplicitAny: how callers write the arguments is the route's affair
  Type extends RouteType<infer Args, infer Result, any>
    ? // biome-ignore lint/suspicious/noExplicitAny: what a page keeps is its own affair
      () => Promise<Page<Args, Result, any>>
    : never;

/** Which page a route opens: a line for each, but for the one that has no page. */
const pages: {
  /**
   * The compiler asks for a line for each key and refuses a line without a route. An export that
   * is no RouteType would come out as never, which no function fits. VerifyCodeRoute is left out,
   * so it adds no entry to codeOf and findPage hands its name to unfinishedPage.
   */
  readonly [Name in Exclude<keyof AllRoutes, 'VerifyCodeRoute'>]: PageCode<AllRoutes[Name]>;
} = {
  // The import stands inside the function, so naming a page here loads nothing; a static import
  // would bring in all pages at the start. What is awaited is the whole module, from which the
  // page is then picked by name.
  LoadingRoute: async () => (await import('../account/loading/loading-page')).LoadingPage,
  DatabaseFailureRoute: async () =>
    (await import('../account/loading/database-failure-page')).DatabaseFailurePage,
  LoginRoute: async () => (await import('../account/login/login-page')).LoginPage,
  MainRoute: async () => (await import('../main-screen/main-screen-page')).MainScreenPage,
  WechatBindRoute: async () => (await import('../account/wechat/wechat-bind-page')).WechatBindPage,
  WebRoute: async () => (await import('../ui/web-view/web-page')).WebPage,
  LoginDeviceManageRoute: async () =>
    (await import('../account/devices/login-device-manage-page')).LoginDeviceManagePage,
  ListContentRoute: async () => (await import('../library/list/list-content-page')).ListContentPage,
  MediaDetailRoute: async () => (await import('../detail/media-detail-page')).MediaDetailPage,
  MediaDownloadRoute: async () =>
    (await import('../downloads/choose/media-download-page')).MediaDownloadPage,
  DownloadManagementRoute: async () =>
    (await import('../downloads/list/download-management-page')).DownloadManagementPage,
  AddDeviceRoute: async () => (await import('../my-sources/add-device-page')).AddDevicePage,
  // Several routes share this module. It is loaded once, so after LocalFileShowRoute the line of
  // SambaShowRoute gets the same module and has no code left to fetch.
  LocalFileShowRoute: async () => (await import('../explorer/browse-pages')).LocalFileShowPage,
  SambaShowRoute: async () => (await import('../explorer/browse-pages')).SambaShowPage,
  NfsShowRoute: async () => (await import('../explorer/browse-pages')).NfsShowPage,
  AddSmbRoute: async () => (await import('../my-sources/add-share/add-share-pages')).AddSmbPage,
  AddNfsRoute: async () => (await import('../my-sources/add-share/add-share-pages')).AddNfsPage,
  Pan115LoginRoute: async () => (await import('../my-sources/drive-login-pages')).Pan115LoginPage,
  Pan115ShowRoute: async () => (await import('../explorer/browse-pages')).Pan115ShowPage,
  Pan123LoginRoute: async () => (await import('../my-sources/drive-login-pages')).Pan123LoginPage,
  Pan123ShowRoute: async () => (await import('../explorer/browse-pages')).Pan123ShowPage,
  PanGuangyaLoginRoute: async () =>
    (await import('../my-sources/drive-login-pages')).PanGuangyaLoginPage,
  PanGuangyaShowRoute: async () => (await import('../explorer/browse-pages')).PanGuangyaShowPage,
  AddWebDavRoute: async () => (await import('../my-sources/add-web-dav-page')).AddWebDavPage,
  WebDavShowRoute: async () => (await import('../explorer/browse-pages')).WebDavShowPage,
  AddEmbyRoute: async () => (await import('../server-pages/add/add-server-pages')).AddEmbyPage,
  AddJellyfinRoute: async () =>
    (await import('../server-pages/add/add-server-pages')).AddJellyfinPage,
  AddFlybullRoute: async () =>
    (await import('../server-pages/add/add-server-pages')).AddFlybullPage,
  EmbyShowRoute: async () => (await import('../server-pages/home/emby-show-page')).EmbyShowPage,
  EmbyListRoute: async () => (await import('../server-pages/list/emby-list-page')).EmbyListPage,
  EmbyDetailRoute: async () =>
    (await import('../server-pages/detail/emby-detail-page')).EmbyDetailPage,
  EmbySearchRoute: async () =>
    (await import('../server-pages/search/emby-search-screen')).EmbySearchScreen,
  EmbyHistoryRoute: async () =>
    (await import('../server-pages/history/emby-history-screen')).EmbyHistoryScreen,
  AliyunLoginRoute: async () => (await import('../my-sources/drive-login-pages')).AliyunLoginPage,
  AliyunShowRoute: async () => (await import('../explorer/browse-pages')).AliyunShowPage,
  BaiduLoginRoute: async () => (await import('../my-sources/drive-login-pages')).BaiduLoginPage,
  BaiduShowRoute: async () => (await import('../explorer/browse-pages')).BaiduShowPage,
  CheckRightRoute: async () =>
    (await import('../main-screen/permission/check-right-page')).CheckRightPage,
  SearchRoute: async () => (await import('../library/search/search-page')).SearchPage,
  FavoriteRoute: async () => (await import('../library/favourites/favorite-page')).FavoritePage,
  HistoryRoute: async () => (await import('../library/history/history-page')).HistoryPage,
  CollectionListRoute: async () =>
    (await import('../library/film-series/collection-list-page')).CollectionListPage,
  MovieCollectionRoute: async () =>
    (await import('../library/film-series/movie-collection-page')).MovieCollectionPage,
  EditMediaRoute: async () =>
    (await import('../library/corrections/edit-media-page')).EditMediaPage,
  SearchResultRoute: async () =>
    (await import('../library/corrections/search-result-page')).SearchResultPage,
  UserCollectionListRoute: async () =>
    (await import('../library/collections/user-collection-list-page')).UserCollectionListPage,
  UserCollectionDetailRoute: async () =>
    (await import('../library/collections/user-collection-detail-page')).UserCollectionDetailPage,
  EditCollectionSortRoute: async () =>
    (await import('../library/collections/edit-collection-sort-page')).EditCollectionSortPage,
  MediaDataShowRoute: async () =>
    (await import('../library/statistics/media-data-show-page')).MediaDataShowPage,
  PlayerSettingRoute: async () =>
    (await import('../settings/player/player-setting-page')).PlayerSettingPage,
  SubtitleAudioSettingRoute: async () =>
    (await import('../settings/player/subtitle-audio-setting-page')).SubtitleAudioSettingPage,
  MineWelfareRoute: async () => (await import('../settings/mine-welfare-page')).MineWelfarePage,
  GeneralSettingRoute: async () =>
    (await import('../settings/general-setting-page')).GeneralSettingPage,
  PreferenceSettingRoute: async () =>
    (await import('../settings/preference-setting-page')).PreferenceSettingPage,
  WatchModeSettingRoute: async () =>
    (await import('../settings/watch-mode/watch-mode-setting-page')).WatchModeSettingPage,
  QZLogManagementRoute: async () =>
    (await import('../settings/feedback/log-management-page')).LogManagementPage,
  AboutUsRoute: async () => (await import('../settings/about-us-page')).AboutUsPage,
  DeviceControlRoute: async () =>
    (await import('../settings/device-control-page')).DeviceControlPage,
  QRViewScannerRoute: async () =>
    (await import('../account/television/qr-view-scanner-page')).QRViewScannerPage,
  MusicAddRoute: async () => (await import('../my-sources/add-music-page')).AddMusicPage,
  MusicLibraryRoute: async () => (await import('../music/song-list/music-list-page')).MusicListPage,
  MusicNowPlayingRoute: async () =>
    (await import('../music/now-playing/music-now-playing-page')).MusicNowPlayingPage,
  SpectrumShowRoute: async () =>
    (await import('../music/meters/spectrum-show-page')).SpectrumShowPage,
  VuShowRoute: async () => (await import('../music/meters/vu-show-page')).VUShowPage,
  MusicAlbumListRoute: async () =>
    (await import('../music/groups/group-list-page')).MusicAlbumListPage,
  MusicArtistListRoute: async () =>
    (await import('../music/groups/group-list-page')).MusicArtistListPage,
  MusicAlbumDetailRoute: async () =>
    (await import('../music/song-page/music-album-detail-page')).MusicAlbumDetailPage,
  MusicArtistDetailRoute: async () =>
    (await import('../music/artist/music-artist-detail-page')).MusicArtistDetailPage,
  // The playlist pages are exported as MusicCollection pages. The type compares arguments and
  // result, not names, so another page with the same arguments and result would pass here too.
  MusicPlaylistRoute: async () =>
    (await import('../music/playlists/playlist-list-page')).MusicCollectionListPage,
  MusicPlaylistDetailRoute: async () =>
    (await import('../music/playlists/playlist-detail-page')).MusicCollectionDetailPage,
  EditMusicOrderRoute: async () =>
    (await import('../music/playlists/playlist-order-page')).EditMusicCollectionSortPage,
  MusicFavoriteRoute: async () =>
    (await import('../music/favourites/played-and-liked-pages')).MusicFavoritePage,
  MusicHistoryRoute: async () =>
    (await import('../music/favourites/played-and-liked-pages')).MusicHistoryPage,
  MusicSearchRoute: async () => (await import('../music/search/music-search-page')).MusicSearchPage,
  EditMusicRoute: async () => (await import('../music/edit/edit-music-page')).EditMusicPage,
  MusicDataShowRoute: async () =>
    (await import('../music/statistics/music-data-show-page')).MusicDataShowPage,
};

/**
 * Object.entries gives the keys as plain strings, so the first cast is needed to reach the
 * routeName. The second drops the argument and result types: up to here the compiler has compared
 * each page with its route, from here on it no longer can. Two routes with the same routeName
 * would share one entry, that of the later line.
 */
const codeOf = new Map(
  Object.entries(pages).map(([name, code]) => [
    all[name as keyof AllRoutes].routeName,
    code as () => Promise<AnyPage>,
  ]),
);
/**
 * Holds pages, not promises, and is filled by load alone. Two openings before the code has come
 * both run the import and store the same page.
 */
const loaded = new Map<string, AnyPage>();

/**
 * Gives the page itself when its code is there, so that it can be shown at once, and a promise
 * while it has to be loaded. The caller has to deal with both.
 */
export function findPage(route: Route): AnyPage | Promise<AnyPage> {
  const name = route.name ?? '';
  // The first opening of a page gets the promise from load; once that has resolved, the same name
  // gives the page from loaded.
  return loaded.get(name) ?? (codeOf.has(name) ? load(name) : unfinishedPage(name));
}

/**
 * The name must be a key of codeOf: findPage asks has first, and preloadPages walks the keys.
 */
async function load(name: string): Promise<AnyPage> {
  const page = await codeOf.get(name)!();
  // Reached only when the import has succeeded. A failed one rejects and leaves no entry, so the
  // next findPage for this name runs the function again.
  loaded.set(name, page);
  return page;
}

/** Fetches the code of all pages one by one, so that a later touch is answered at once. */
export async function preloadPages(): Promise<void> {
  // The check comes at each name's turn, so a page that the user has opened meanwhile is skipped.
  // A failed import ends the loop and rejects; the remaining pages then load when they are opened.
  for (const name of codeOf.keys()) if (!loaded.has(name)) await load(name);
}
