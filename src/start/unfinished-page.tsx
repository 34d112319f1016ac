import { appRouter } from '../app/navigator';
import type { AnyPage } from '../app/page';
import { DownloadManagementRoute, LoadingRoute } from '../routes/routes';
import { Notice, Unfinished } from '../ui/notice';

/** Who came here without a network goes through the login again. */
const wayHome = { label: '返回首页', run: () => void appRouter.replaceAll(LoadingRoute()) };

/** Stands in for a page that is not built yet. */
export function unfinishedPage(name: string): AnyPage {
  const isDownloads = name === DownloadManagementRoute.routeName;
  return {
    createState: () => null,
    view: () =>
      isDownloads ? (
        <Notice title={name} text="尚未完成" action={wayHome} />
      ) : (
        <Unfinished title={name} />
      ),
  };
}
