/*
 * Chooses between a spinner, a welcome with a button for adding a device, and a note about one
 * person's titles. The order of the checks matters: loading comes first, then a missing person
 * leads to the welcome, and only then is the person's result shown.
 */
import { observer } from 'mobx-react-lite';
import { appRouter } from '../../app/navigator';
import { inBackground } from '../../base/in-background';
import { AddDeviceRoute } from '../../routes/routes';
import { GradientButton } from '../../ui/gradient-button';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { Spinner } from '../../ui/spinner';
import type { ListContentState } from './list-content-state';
import styles from './no-media.module.css';

/** Stands in the place of the grid: still loading, or nothing to show. */
export const NoMedia = observer(({ state }: { state: ListContentState }) => {
  const { isReady, person } = state;
  // A retry brings the spinner back as soon as person.isLoading turns true.
  if (person?.isLoading || !isReady) {
    return (
      <div className={styles.middle}>
        <Spinner />
      </div>
    );
  }
  // From here on there is a person. With error null the button is disabled and says nothing was
  // found; otherwise it shows the error and a tap loads again.
  if (!person) return <Welcome />;
  return (
    <button
      type="button"
      className={styles.middle}
      disabled={person.error === null}
      onClick={() => inBackground(state.loadPerson())}
    >
      <span>{person.error ?? '暂无该影人相关的媒资'}</span>
      {person.error !== null && <span className={styles.quiet}>点击重试</span>}
    </button>
  );
});

const Welcome = () => (
  <div className={styles.middle}>
    <span className={styles.sign}>
      <AssetPicture name="assets/images/icon_video.png" size={46} />
    </span>
    <p>欢迎使用维莫拉播放器</p>
    <GradientButton
      onClick={() => void appRouter.push(AddDeviceRoute({ contentType: 'video' }))}
      padding="12px 36px"
    >
      添加资源
    </GradientButton>
  </div>
);
