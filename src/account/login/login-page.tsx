/*
 * Draws the login page and ties its buttons to one LoginPageState. The page's frame reads nothing
 * observable itself; PhoneFields, CodeButton and Consent are observers and redraw on their own
 * when that state changes. A tap goes into a method of the state, whose promise is not awaited
 * here. The header arrow and the system's back both end in leaveApp, so neither returns to the
 * page below.
 */
import { observer } from 'mobx-react-lite';
import ArrowBack from '~icons/ic/round-arrow-back-ios-new';
import { definePage } from '../../app/page';
import { LoginRoute } from '../../routes/routes';
import { GradientButton } from '../../ui/gradient-button';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { accountServices } from '../account-services';
import { launchPrivacyPolicy, launchUserAgreement } from '../consent/login-dialog';
import { PhoneFields } from '../phone-fields';
import styles from './login-page.module.css';
import { LoginPageState } from './login-page-state';

const LoginPageView = ({ state }: { state: LoginPageState }) => (
  <div className={styles.page} onTouchMove={hideKeyboard}>
    <div className={styles.column}>
      <button
        type="button"
        className={styles.back}
        aria-label="返回"
        onClick={() => state.leaveApp()}
      >
        <ArrowBack />
      </button>
      <PhoneFields state={state} className={styles.field}>
        <CodeButton state={state} />
      </PhoneFields>
      <GradientButton height={44} padding={0} borderRadius={22} onClick={() => void state.login()}>
        登录
      </GradientButton>
      <button type="button" className={styles.wechat} onClick={() => void state.loginWithWechat()}>
        <AssetPicture name="assets/images/wechat_icon.png" size={24} />
        微信登录
      </button>
      <div className={styles.gap} />
      <Consent state={state} />
    </div>
  </div>
);

/**
 * An observer of its own, so that the countdown redraws this button and not the whole page.
 */
const CodeButton = observer(({ state }: { state: LoginPageState }) => {
  // SmsCode counts this from 60 down to 0: at 42 the label reads 重新获取(42s), at 0 it is 发送验证码
  // again. The button is not disabled meanwhile, so a tap still reaches getCaptcha.
  const { secondsLeft } = state.smsCode;
  return (
    <button
      type="button"
      className={styles.codeButton}
      data-counting={secondsLeft > 0}
      onClick={() => void state.getCaptcha()}
    >
      {secondsLeft > 0 ? `重新获取(${secondsLeft}s)` : '发送验证码'}
    </button>
  );
});

/**
 * The end of the animation clears isShaking; otherwise the class would stay on, and setting the
 * flag again would not start the shaking anew.
 */
const Consent = observer(({ state }: { state: LoginPageState }) => (
  <div className={styles.consent}>
    <button
      type="button"
      role="checkbox"
      aria-checked={state.hasConsented}
      aria-label="同意用户协议和隐私条款"
      className={state.isShaking ? styles.shaking : undefined}
      onClick={() => (state.hasConsented = !state.hasConsented)}
      onAnimationEnd={() => (state.isShaking = false)}
    >
      <AssetPicture
        name={`assets/images/${state.hasConsented ? 'icon_check' : 'icon_uncheck'}.png`}
        size={20}
      />
    </button>
    <p>
      我已阅读并接受
      <a onClick={launchUserAgreement}>《Quorin维莫拉用户协议》</a>和
      <br />
      <a onClick={launchPrivacyPolicy}>《Quorin维莫拉隐私条款》</a>
    </p>
  </div>
));

/**
 * Runs on each touch move over the page. Only a focused input loses its focus, which closes the
 * on-screen keyboard; a focused button keeps it.
 */
function hideKeyboard(): void {
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
}

export const LoginPage = definePage(LoginRoute, {
  createState: (context) => {
    const state = new LoginPageState(accountServices(), context.scope);
    // Whatever lies below belongs to somebody who is logged in.
    context.onBack(() => {
      state.leaveApp();
      return true;
    });
    return state;
  },
  view: LoginPageView,
  isDarkAtTop: () => true,
});
