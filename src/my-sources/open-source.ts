import { locator } from '../app/locator';
import { appRouter } from '../app/navigator';
import type { Route } from '../app/route';
import { DatabaseRepository } from '../database/database-repository';
import { host } from '../host/current';
import { CheckRightRoute, type ContentType } from '../routes/routes';
import type { BrowseMode, SourceKind } from '../sources/accounts/source-kind';
import { dialogHost } from '../ui/dialogs/dialog-host';

/**
 * The one way to add a source or to look into it. Each function finds out whether a login, a
 * permission or the source itself comes next, and opens that page without waiting for its end.
 */

function open(route: Route): void {
  void appRouter.push(route);
}

/** A new connection; of what can be connected only once, the one that is there. */
export async function addSource(kind: SourceKind, contentType: ContentType): Promise<void> {
  if (kind.family === 'share' || kind.family === 'server') open(kind.add!(contentType));
  else await openSource(kind, '', { isdelete: false, contentType });
}

export async function openSource(
  kind: SourceKind,
  connectionId: string,
  how: BrowseMode,
): Promise<void> {
  const page = kind.browse(connectionId, how);
  if (kind.family === 'phone') return openWithPermission(page);
  // A login may have ended since the source was listed.
  const isOut =
    kind.family === 'drive' && (await kind.connected(locator.get(DatabaseRepository))).length === 0;
  open(isOut ? kind.add!(how.contentType) : page);
}

/** One of the phone's own permissions lets the app see the user's files. */
async function openWithPermission(page: Route): Promise<void> {
  if ((await host().permissions.state('storage')) === 'granted') return openAllowed(page);
  // Say why before the system asks. The answer may take its time; nobody waits for it here.
  void appRouter.push(CheckRightRoute({ type: 'storage' })).then((isAllowed) => {
    if (isAllowed === true) return openAllowed(page);
  });
}

async function openAllowed(page: Route): Promise<void> {
  if ((await host().permissions.request('storage')) === 'granted') open(page);
  else dialogHost.showToast('请开启存储权限', 'warning', 'top');
}
