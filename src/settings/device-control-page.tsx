/*
 * Shows a fixed note that controlling a player box is not supported yet; the page needs no state,
 * hence the null.
 */
import CastIcon from '~icons/ic/round-cast';
import { definePage } from '../app/page';
import { DeviceControlRoute } from '../routes/routes';
import { EmptyNote } from '../ui/empty-note';
import { Page } from '../ui/page';

export const DeviceControlPage = definePage(DeviceControlRoute, {
  createState: () => null,
  view: () => (
    <Page title="连接播放器">
      <EmptyNote icon={<CastIcon />}>当前版本暂不支持控制播放器盒子。</EmptyNote>
    </Page>
  ),
});
