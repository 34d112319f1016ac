import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import type { Route } from '../../app/route';
import type { BrowseArgs, ContentType } from '../../app/routes';
import * as routes from '../../app/routes';
import { DatabaseRepository } from '../../database/database-repository';
import { host } from '../../host/current';
import { dialogHost } from '../../ui/dialogs/dialog-host';

/**
 * The one way to add a source or to look into it: each function finds out whether a login, a
 * permission or the source itself comes next, and opens that page without waiting for its end.
 * `isDelete`: the folders chosen there leave the library instead of being scanned.
 */

function open(route: Route): void {
  void appRouter.push(route);
}

/** One of the phone's own permissions lets the app see the user's files. */
export async function handleLocalFileClick(
  isDelete: boolean,
  contentType: ContentType = 'video',
): Promise<void> {
  if ((await host().permissions.state('storage')) === 'granted') {
    await openLocalFiles(isDelete, contentType);
    return;
  }
  // Say why before the system asks. The answer may take its time; nobody waits for it here.
  void appRouter.push(routes.CheckRightRoute({ type: 'storage' })).then((isAllowed) => {
    if (isAllowed === true) return openLocalFiles(isDelete, contentType);
  });
}

async function openLocalFiles(isdelete: boolean, contentType: ContentType): Promise<void> {
  if ((await host().permissions.request('storage')) !== 'granted') {
    dialogHost.showToast('请开启存储权限', 'warning', 'top');
    return;
  }
  open(routes.LocalFileShowRoute({ isScraper: true, isdelete, contentType }));
}

type Tokens = Pick<
  DatabaseRepository,
  'get115Token' | 'get123Token' | 'getAliyunToken' | 'getBaiduToken' | 'getGuangyaToken'
>;
interface Drive {
  token: keyof Tokens;
  login: (args: { isScraper: boolean; contentType: ContentType }) => Route;
  show: (args: BrowseArgs) => Route;
}

/** An expired login counts as none. */
async function openDrive(drive: Drive, isdelete: boolean, contentType: ContentType): Promise<void> {
  const isLoggedIn = (await locator.get(DatabaseRepository)[drive.token]()) !== null;
  open(
    isLoggedIn
      ? drive.show({ isScraper: true, isdelete, contentType })
      : drive.login({ isScraper: true, contentType }),
  );
}

type OpenDrive = (isDelete: boolean, contentType: ContentType) => Promise<void>;
const opener =
  (drive: Drive): OpenDrive =>
  (isDelete, contentType) =>
    openDrive(drive, isDelete, contentType);

export const handle115Click = opener({
  token: 'get115Token',
  login: routes.Pan115LoginRoute,
  show: routes.Pan115ShowRoute,
});
export const handle123Click = opener({
  token: 'get123Token',
  login: routes.Pan123LoginRoute,
  show: routes.Pan123ShowRoute,
});
export const handleAliyunClick = opener({
  token: 'getAliyunToken',
  login: routes.AliyunLoginRoute,
  show: routes.AliyunShowRoute,
});
export const handleGuangyaClick = opener({
  token: 'getGuangyaToken',
  login: routes.PanGuangyaLoginRoute,
  show: routes.PanGuangyaShowRoute,
});
const openBaidu = opener({
  token: 'getBaiduToken',
  login: routes.BaiduLoginRoute,
  show: routes.BaiduShowRoute,
});
export const handleBaiduClick = (contentType: ContentType) => openBaidu(false, contentType);

type OpenShare = (contentType: ContentType) => void;
export const handleSmbClick: OpenShare = (contentType) => open(routes.AddSmbRoute({ contentType }));
export const handleNfsClick: OpenShare = (contentType) => open(routes.AddNfsRoute({ contentType }));
export const handleWebDavClick: OpenShare = (contentType) =>
  open(routes.AddWebDavRoute({ contentType }));

export const handleEmbyClick = () => open(routes.AddEmbyRoute());
export const handleJellyfinClick = () => open(routes.AddJellyfinRoute());
export const handleFlybullClick = () => open(routes.AddFlybullRoute());
