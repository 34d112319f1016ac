import type { AnyPage, Page } from '../app/page';
import type { Route, RouteType } from '../app/route';
import * as musicRoutes from '../routes/music-routes';
import * as routes from '../routes/routes';
import { unfinishedPage } from './unfinished-page';

/** The code of a page is loaded when the page is first opened, or before, while the app is idle. */
type PageCode = () => Promise<AnyPage>;

// biome-ignore lint/suspicious/noExplicitAny: what a page keeps is its own affair
type PageOf<Args, Result> = Page<Args, Result, any>;

/** Takes only a page that understands the arguments of the route and answers what it promises. */
function page<Args, Result>(
  route: Pick<RouteType<Args, Result, never>, 'routeName'> &
    ((...given: never[]) => Route<Args, Result>),
  load: () => Promise<PageOf<NoInfer<Args>, NoInfer<Result>>>,
): [name: string, load: PageCode] {
  return [route.routeName, load];
}

/**
 * Which page a route opens. One line for each page; a route without a line shows that it is
 * unfinished.
 */
const pages = new Map([
  page(
    routes.LoadingRoute,
    async () => (await import('../account/loading/loading-page')).LoadingPage,
  ),
  page(
    routes.DatabaseFailureRoute,
    async () => (await import('../account/loading/database-failure-page')).DatabaseFailurePage,
  ),
  page(routes.LoginRoute, async () => (await import('../account/login/login-page')).LoginPage),
  page(
    routes.MainRoute,
    async () => (await import('../main-screen/main-screen-page')).MainScreenPage,
  ),
  page(
    routes.WechatBindRoute,
    async () => (await import('../account/wechat/wechat-bind-page')).WechatBindPage,
  ),
  page(routes.WebRoute, async () => (await import('../ui/web-view/web-page')).WebPage),
  page(
    routes.LoginDeviceManageRoute,
    async () => (await import('../account/devices/login-device-manage-page')).LoginDeviceManagePage,
  ),
  page(
    routes.ListContentRoute,
    async () => (await import('../library/list/list-content-page')).ListContentPage,
  ),
  page(
    routes.MediaDetailRoute,
    async () => (await import('../detail/media-detail-page')).MediaDetailPage,
  ),
  page(
    routes.MediaDownloadRoute,
    async () => (await import('../downloads/choose/media-download-page')).MediaDownloadPage,
  ),
  page(
    routes.DownloadManagementRoute,
    async () => (await import('../downloads/list/download-management-page')).DownloadManagementPage,
  ),
  page(
    routes.AddDeviceRoute,
    async () => (await import('../my-sources/add-device-page')).AddDevicePage,
  ),
  page(
    routes.LocalFileShowRoute,
    async () => (await import('../explorer/browse-pages')).LocalFileShowPage,
  ),
  page(routes.SambaShowRoute, async () => (await import('../explorer/browse-pages')).SambaShowPage),
  page(routes.NfsShowRoute, async () => (await import('../explorer/browse-pages')).NfsShowPage),
  page(
    routes.AddSmbRoute,
    async () => (await import('../my-sources/add-share/add-share-pages')).AddSmbPage,
  ),
  page(
    routes.AddNfsRoute,
    async () => (await import('../my-sources/add-share/add-share-pages')).AddNfsPage,
  ),
  page(
    routes.Pan115LoginRoute,
    async () => (await import('../my-sources/drive-login-pages')).Pan115LoginPage,
  ),
  page(
    routes.Pan115ShowRoute,
    async () => (await import('../explorer/browse-pages')).Pan115ShowPage,
  ),
  page(
    routes.Pan123LoginRoute,
    async () => (await import('../my-sources/drive-login-pages')).Pan123LoginPage,
  ),
  page(
    routes.Pan123ShowRoute,
    async () => (await import('../explorer/browse-pages')).Pan123ShowPage,
  ),
  page(
    routes.PanGuangyaLoginRoute,
    async () => (await import('../my-sources/drive-login-pages')).PanGuangyaLoginPage,
  ),
  page(
    routes.PanGuangyaShowRoute,
    async () => (await import('../explorer/browse-pages')).PanGuangyaShowPage,
  ),
  page(
    routes.AddWebDavRoute,
    async () => (await import('../my-sources/add-web-dav-page')).AddWebDavPage,
  ),
  page(
    routes.WebDavShowRoute,
    async () => (await import('../explorer/browse-pages')).WebDavShowPage,
  ),
  page(
    routes.AddEmbyRoute,
    async () => (await import('../server-pages/add/add-server-pages')).AddEmbyPage,
  ),
  page(
    routes.AddJellyfinRoute,
    async () => (await import('../server-pages/add/add-server-pages')).AddJellyfinPage,
  ),
  page(
    routes.AddFlybullRoute,
    async () => (await import('../server-pages/add/add-server-pages')).AddFlybullPage,
  ),
  page(
    routes.EmbyShowRoute,
    async () => (await import('../server-pages/home/emby-show-page')).EmbyShowPage,
  ),
  page(
    routes.EmbyListRoute,
    async () => (await import('../server-pages/list/emby-list-page')).EmbyListPage,
  ),
  page(
    routes.EmbyDetailRoute,
    async () => (await import('../server-pages/detail/emby-detail-page')).EmbyDetailPage,
  ),
  page(
    routes.EmbySearchRoute,
    async () => (await import('../server-pages/search/emby-search-screen')).EmbySearchScreen,
  ),
  page(
    routes.EmbyHistoryRoute,
    async () => (await import('../server-pages/history/emby-history-screen')).EmbyHistoryScreen,
  ),
  page(
    routes.AliyunLoginRoute,
    async () => (await import('../my-sources/drive-login-pages')).AliyunLoginPage,
  ),
  page(
    routes.AliyunShowRoute,
    async () => (await import('../explorer/browse-pages')).AliyunShowPage,
  ),
  page(
    routes.BaiduLoginRoute,
    async () => (await import('../my-sources/drive-login-pages')).BaiduLoginPage,
  ),
  page(routes.BaiduShowRoute, async () => (await import('../explorer/browse-pages')).BaiduShowPage),
  page(
    routes.CheckRightRoute,
    async () => (await import('../main-screen/permission/check-right-page')).CheckRightPage,
  ),
  page(routes.SearchRoute, async () => (await import('../library/search/search-page')).SearchPage),
  page(
    routes.FavoriteRoute,
    async () => (await import('../library/favourites/favorite-page')).FavoritePage,
  ),
  page(
    routes.HistoryRoute,
    async () => (await import('../library/history/history-page')).HistoryPage,
  ),
  page(
    routes.CollectionListRoute,
    async () => (await import('../library/film-series/collection-list-page')).CollectionListPage,
  ),
  page(
    routes.MovieCollectionRoute,
    async () => (await import('../library/film-series/movie-collection-page')).MovieCollectionPage,
  ),
  page(
    routes.EditMediaRoute,
    async () => (await import('../library/corrections/edit-media-page')).EditMediaPage,
  ),
  page(
    routes.SearchResultRoute,
    async () => (await import('../library/corrections/search-result-page')).SearchResultPage,
  ),
  page(
    routes.UserCollectionListRoute,
    async () =>
      (await import('../library/collections/user-collection-list-page')).UserCollectionListPage,
  ),
  page(
    routes.UserCollectionDetailRoute,
    async () =>
      (await import('../library/collections/user-collection-detail-page')).UserCollectionDetailPage,
  ),
  page(
    routes.EditCollectionSortRoute,
    async () =>
      (await import('../library/collections/edit-collection-sort-page')).EditCollectionSortPage,
  ),
  page(
    routes.MediaDataShowRoute,
    async () => (await import('../library/statistics/media-data-show-page')).MediaDataShowPage,
  ),
  page(
    routes.PlayerSettingRoute,
    async () => (await import('../settings/player/player-setting-page')).PlayerSettingPage,
  ),
  page(
    routes.SubtitleAudioSettingRoute,
    async () =>
      (await import('../settings/player/subtitle-audio-setting-page')).SubtitleAudioSettingPage,
  ),
  page(
    routes.MineWelfareRoute,
    async () => (await import('../settings/mine-welfare-page')).MineWelfarePage,
  ),
  page(
    routes.GeneralSettingRoute,
    async () => (await import('../settings/general-setting-page')).GeneralSettingPage,
  ),
  page(
    routes.PreferenceSettingRoute,
    async () => (await import('../settings/preference-setting-page')).PreferenceSettingPage,
  ),
  page(
    routes.WatchModeSettingRoute,
    async () =>
      (await import('../settings/watch-mode/watch-mode-setting-page')).WatchModeSettingPage,
  ),
  page(
    routes.QZLogManagementRoute,
    async () => (await import('../settings/feedback/log-management-page')).LogManagementPage,
  ),
  page(routes.AboutUsRoute, async () => (await import('../settings/about-us-page')).AboutUsPage),
  page(
    routes.DeviceControlRoute,
    async () => (await import('../settings/device-control-page')).DeviceControlPage,
  ),
  page(
    routes.QRViewScannerRoute,
    async () => (await import('../account/television/qr-view-scanner-page')).QRViewScannerPage,
  ),
  page(
    musicRoutes.MusicAddRoute,
    async () => (await import('../my-sources/add-music-page')).AddMusicPage,
  ),
  page(
    musicRoutes.MusicLibraryRoute,
    async () => (await import('../music/song-list/music-list-page')).MusicListPage,
  ),
  page(
    musicRoutes.MusicNowPlayingRoute,
    async () => (await import('../music/now-playing/music-now-playing-page')).MusicNowPlayingPage,
  ),
  page(
    musicRoutes.SpectrumShowRoute,
    async () => (await import('../music/meters/spectrum-show-page')).SpectrumShowPage,
  ),
  page(
    musicRoutes.VuShowRoute,
    async () => (await import('../music/meters/vu-show-page')).VUShowPage,
  ),
  page(
    musicRoutes.MusicAlbumListRoute,
    async () => (await import('../music/groups/group-list-page')).MusicAlbumListPage,
  ),
  page(
    musicRoutes.MusicArtistListRoute,
    async () => (await import('../music/groups/group-list-page')).MusicArtistListPage,
  ),
  page(
    musicRoutes.MusicAlbumDetailRoute,
    async () => (await import('../music/song-page/music-album-detail-page')).MusicAlbumDetailPage,
  ),
  page(
    musicRoutes.MusicArtistDetailRoute,
    async () => (await import('../music/artist/music-artist-detail-page')).MusicArtistDetailPage,
  ),
  page(
    musicRoutes.MusicPlaylistRoute,
    async () => (await import('../music/playlists/playlist-list-page')).MusicCollectionListPage,
  ),
  page(
    musicRoutes.MusicPlaylistDetailRoute,
    async () => (await import('../music/playlists/playlist-detail-page')).MusicCollectionDetailPage,
  ),
  page(
    musicRoutes.EditMusicOrderRoute,
    async () =>
      (await import('../music/playlists/playlist-order-page')).EditMusicCollectionSortPage,
  ),
  page(
    musicRoutes.MusicFavoriteRoute,
    async () => (await import('../music/favourites/played-and-liked-pages')).MusicFavoritePage,
  ),
  page(
    musicRoutes.MusicHistoryRoute,
    async () => (await import('../music/favourites/played-and-liked-pages')).MusicHistoryPage,
  ),
  page(
    routes.MusicSearchRoute,
    async () => (await import('../music/search/music-search-page')).MusicSearchPage,
  ),
  page(
    routes.EditMusicRoute,
    async () => (await import('../music/edit/edit-music-page')).EditMusicPage,
  ),
  page(
    routes.MusicDataShowRoute,
    async () => (await import('../music/statistics/music-data-show-page')).MusicDataShowPage,
  ),
]);

const loaded = new Map<string, AnyPage>();

export function findPage(route: Route): AnyPage | Promise<AnyPage> {
  const name = route.name ?? '';
  return loaded.get(name) ?? (pages.has(name) ? load(name) : unfinishedPage(name));
}

async function load(name: string): Promise<AnyPage> {
  const page = await pages.get(name)!();
  loaded.set(name, page);
  return page;
}

/** Fetches the code of all pages one by one, so that a later touch is answered at once. */
export async function preloadPages(): Promise<void> {
  for (const name of pages.keys()) if (!loaded.has(name)) await load(name);
}
