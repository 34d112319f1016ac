/*
 * Draws the account and its devices from a LoginDeviceManagePageState, which the page definition
 * at the end creates with the page's scope. The cards are observers and redraw when the fields
 * they read change. Taps go back to the state, which decides what follows, so no rule about
 * removing a device is kept here.
 */
import { observer } from 'mobx-react-lite';
import VisibleIcon from '~icons/ic/outline-visibility';
import HiddenIcon from '~icons/ic/outline-visibility-off';
import ChevronRight from '~icons/ic/round-chevron-right';
import Person from '~icons/ic/round-person-outline';
import Phone from '~icons/ic/round-smartphone';
import Television from '~icons/ic/round-tv';
import { definePage } from '../../app/page';
import type { LoginDeviceItem } from '../../backend/login-devices';
import { LoginDeviceManageRoute } from '../../routes/routes';
import { Page } from '../../ui/page';
import { CachedImageWidget } from '../../ui/pictures/cached-image-widget';
import { Spinner } from '../../ui/spinner';
import { accountServices } from '../account-services';
import styles from './login-device-manage-page.module.css';
import { LoginDeviceManagePageState } from './login-device-manage-page-state';

interface StateProps {
  state: LoginDeviceManagePageState;
}

/**
 * Needs no observer, because it reads no field of the state and merely passes it on.
 */
const LoginDeviceManagePageView = ({ state }: StateProps) => (
  <Page title="登录设备管理">
    <div className={styles.list}>
      <h2>账号</h2>
      <AccountCard state={state} />
      <h2>登录设备</h2>
      <DeviceList state={state} />
    </div>
  </Page>
);

const AccountCard = observer(({ state }: StateProps) => {
  // Serves as placeholder and as error view, so a picture that is still loading looks like one
  // that failed.
  const nobody = (
    <span className={styles.nobody}>
      <Person />
    </span>
  );
  // The line with the number and its button appears once there is a phone; null and an empty text
  // both leave it out. The button flips the flag in the state, and the shown number, label and
  // icon follow from it.
  return (
    <div className={styles.card}>
      <CachedImageWidget
        imageUrl={state.userInfo?.avatar}
        width={40}
        height={40}
        borderRadius="50%"
        placeholderView={nobody}
        errorView={nobody}
      />
      <div className={styles.texts}>
        <b>{state.accountName}</b>
        {state.phone && (
          <small>
            {state.shownPhone}
            <button
              type="button"
              aria-label={state.isPhoneRevealed ? '隐藏手机号' : '显示手机号'}
              onClick={() => (state.isPhoneRevealed = !state.isPhoneRevealed)}
            >
              {state.isPhoneRevealed ? <HiddenIcon /> : <VisibleIcon />}
            </button>
          </small>
        )}
      </div>
    </div>
  );
});

/**
 * The order of the checks matters. Devices of an earlier load remain in the state during a reload
 * and after a failure, so loading and error come before the list. The error also comes before the
 * empty case, or a failed first load would read as an account without devices.
 */
const DeviceList = observer(({ state }: StateProps) => {
  if (state.isLoading) {
    return (
      <div className={styles.message}>
        <Spinner />
      </div>
    );
  }
  if (state.error) {
    return (
      <div className={styles.message}>
        {state.error}
        <button type="button" onClick={() => void state.loadDevices()}>
          重试
        </button>
      </div>
    );
  }
  if (state.devices.length === 0) return <div className={styles.message}>暂无登录设备</div>;
  // A device without a key is told apart by its position, which identifies it only as long as the
  // order stays the same.
  return state.devices.map((device, index) => (
    <DeviceCard key={device.deviceKey ?? index} device={device} state={state} />
  ));
});

const DeviceCard = observer(({ device, state }: StateProps & { device: LoginDeviceItem }) => {
  // Read inside the observer, so the marks appear even when this phone's key arrives after the
  // list.
  const isCurrent = state.isCurrent(device);
  // Every type other than 'box' gets the phone icon, and so does a device without a type.
  const Icon = device.deviceType === 'box' ? Television : Phone;
  // This phone's own card can be tapped as well; the state answers with a notice instead of the
  // question.
  return (
    <button type="button" className={styles.card} onClick={() => void state.tapDevice(device)}>
      <span className={styles.icon}>
        <Icon />
      </span>
      <span className={styles.texts}>
        <b>
          <span>{device.deviceName}</span>
          {isCurrent && <i>主设备</i>}
        </b>
        <small>{placeAndTime(device)}</small>
      </span>
      {isCurrent && <span className={styles.own}>本机</span>}
      <ChevronRight className={styles.chevron} />
    </button>
  );
});

/**
 * Leaves out missing and empty parts before joining, so no double spaces arise: region 'A', no
 * city and time '10:00' give 'A 10:00'.
 */
function placeAndTime({ region, city, lastLoginTime }: LoginDeviceItem): string {
  return [region, city, lastLoginTime].filter(Boolean).join(' ');
}

/**
 * The services are looked up when the state is created, so importing this module does not need a
 * filled locator.
 */
export const LoginDeviceManagePage = definePage(LoginDeviceManageRoute, {
  createState: ({ scope }) => new LoginDeviceManagePageState(accountServices(), scope),
  view: LoginDeviceManagePageView,
});
