/*
 * Shows the page for a local database that does not open, and offers two ways on. A retry merely
 * reloads the app, while a new beginning first has the old database set aside. Both end in a
 * reload, so the normal start decides again where the user goes.
 */
import { definePage } from '../../app/page';
import { errorText } from '../../base/mask-secrets';
import { beginNewDatabase } from '../../database/file/damage';
import { host } from '../../host/current';
import { DatabaseFailureRoute } from '../../routes/routes';
import { Notice } from '../../ui/notice';

const restart = () => location.reload();

async function beginAnew(): Promise<void> {
  try {
    await beginNewDatabase(host().database);
  } catch (error) {
    // No rethrow, or the reload below would be skipped and the button would seem dead.
    console.error(`The old file could not be set aside: ${errorText(error)}`);
  }
  restart();
}

/** All that can be said while the library does not open. The file may be somebody's only copy. */
export const DatabaseFailure = () => (
  <Notice
    title="无法打开本地数据库"
    text={'您的数据没有被删除，请重试\n如果多次重试仍然无效，可以重新开始，旧数据库会保留在手机上'}
    action={{ label: '重试', run: restart }}
    otherAction={{ label: '重新开始', run: () => void beginAnew() }}
  />
);

export const DatabaseFailurePage = definePage(DatabaseFailureRoute, {
  createState: () => null,
  view: DatabaseFailure,
});
