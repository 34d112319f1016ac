/*
 * Draws the form that ties a phone number to a WeChat login, with WechatBindPageState behind it.
 * The code button is disabled while the countdown runs. The binding button loses its handler and
 * shows a spinner while the state is busy, which keeps a second tap from sending the binding
 * twice.
 */
import { observer } from 'mobx-react-lite';
import { definePage } from '../../app/page';
import { WechatBindRoute } from '../../routes/routes';
import { GradientButton } from '../../ui/gradient-button';
import { Page } from '../../ui/page';
import { Spinner } from '../../ui/spinner';
import { accountServices } from '../account-services';
import { PhoneFields } from '../phone-fields';
import styles from './wechat-bind-page.module.css';
import { WechatBindPageState } from './wechat-bind-page-state';

const WechatBindPageView = observer(({ state }: { state: WechatBindPageState }) => {
  // Read inside the observer, so the page redraws with every second: at 59 the button says 59秒后重试,
  // at 0 it says 获取验证码.
  const { secondsLeft } = state.smsCode;
  return (
    <Page title="绑定微信账号" className={styles.page}>
      <div className={styles.form}>
        <h2>请绑定手机号以完成微信登录</h2>
        <PhoneFields state={state} className={styles.field}>
          <button type="button" disabled={secondsLeft > 0} onClick={() => void state.getCaptcha()}>
            {secondsLeft > 0 ? `${secondsLeft}秒后重试` : '获取验证码'}
          </button>
        </PhoneFields>
        <GradientButton
          height={48}
          padding={0}
          onClick={state.isBusy ? undefined : () => void state.bindAccount()}
        >
          {state.isBusy ? (
            <span className={styles.busy}>
              <Spinner size={22} />
            </span>
          ) : (
            '绑定账号'
          )}
        </GradientButton>
      </div>
    </Page>
  );
});

export const WechatBindPage = definePage(WechatBindRoute, {
  // The route's args are the WeChat code and id that the login page passed on.
  createState: ({ args, scope }) => new WechatBindPageState(args, accountServices(), scope),
  view: WechatBindPageView,
});
