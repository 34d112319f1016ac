/*
 * Keeps what is typed into the login form and carries out the two ways in, by SMS code and by
 * WeChat. Both learn from `whoLoggedIn` whose login it is and hand over to `loginSuccess`, which
 * begins the session and leaves this page. WeChat answers later and through a state of its own,
 * which is watched here and may lead to the binding page instead. Failures end as a toast, and the
 * form stays as it is.
 */
import { makeObservable, observable, reaction } from 'mobx';
import { appRouter } from '../../app/navigator';
import { newLoginRequestInfo, type WechatBindingInfo } from '../../backend/account-records';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import { host } from '../../host/current';
import { WechatBindRoute } from '../../routes/routes';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { AccountServices } from '../account-services';
import { loginSuccess } from '../login-success';
import { whoLoggedIn } from '../new-login';
import { PHONE_LENGTH, SmsCode } from '../sms-code';
import { WechatLoginCubit } from '../wechat/wechat-login-cubit';
import {
  WechatLoginError,
  WechatLoginNeedBinding,
  type WechatLoginState,
  WechatLoginSuccess,
} from '../wechat/wechat-login-state';
import { showVerifyingBox } from './verifying-box';

const CODE_LENGTH = 6;

type LoginServices = Pick<AccountServices, 'tokens' | 'userOf' | 'userApi' | 'api' | 'sessions'>;

export class LoginPageState {
  phone = '';
  code = '';
  /** Never stored: who comes back has to tick the box again. */
  hasConsented = false;
  isShaking = false;
  readonly smsCode: SmsCode;
  readonly #wechat: WechatLoginCubit;

  constructor(
    private readonly services: LoginServices,
    scope: Scope,
  ) {
    // Only what the form shows and changes is observable; `smsCode` and the WeChat part are set
    // once.
    makeObservable(this, {
      phone: observable,
      code: observable,
      hasConsented: observable,
      isShaking: observable,
    });
    this.smsCode = new SmsCode(services.api, scope);
    this.#wechat = new WechatLoginCubit(services.api, scope);
    const follow = (state: WechatLoginState) => this.#followWechat(state);
    // A reaction skips the state that is there at the start and runs for later changes only. The
    // scope takes its disposer, so a closed page no longer follows WeChat.
    scope.add(reaction(() => this.#wechat.state, follow));
    // Subscribed before the initialization below, so that an answer arriving early finds a
    // listener.
    this.#wechat.addSubscriber((answer) => void this.#wechat.handleWechatAuthResult(answer));
    void this.#wechat.initializeWechat();
  }

  async getCaptcha(): Promise<void> {
    const phone = this.phone.trim();
    const { secondsLeft } = this.smsCode;
    if (phone === '') return warn('请输入手机号');
    if (phone.length !== PHONE_LENGTH) return warn('请输入正确的手机号');
    // Consent comes after the number, so the reminder appears only once the number has its full
    // length.
    if (!this.#checkConsent()) return;
    if (secondsLeft > 0) return warn(`请等待${secondsLeft}秒后再发送验证码`);
    await this.smsCode.request(phone, '获取验证码失败');
  }

  async login(): Promise<void> {
    const phone = this.phone.trim();
    const code = this.code.trim();
    if (phone === '') return warn('请输入手机号');
    // Empty fields are named before wrong ones: "139" without a code asks for the code first, and
    // only with a code is the number called wrong.
    if (code === '') return warn('请输入验证码');
    if (phone.length !== PHONE_LENGTH) return warn('请输入正确的手机号');
    if (code.length !== CODE_LENGTH) return warn('请输入正确的验证码');
    if (!this.#checkConsent()) return;

    // The box opens only when all checks on the phone have passed, and `finally` closes it on
    // every way out, also when the backend refuses and nothing is thrown.
    const closeBox = showVerifyingBox();
    try {
      await this.#loginWithCode(code, phone);
    } catch (error) {
      console.error(`login failed: ${errorText(error)}`);
      warn('登录失败，请重试');
    } finally {
      closeBox();
    }
  }

  async loginWithWechat(): Promise<void> {
    if (this.#checkConsent()) await this.#wechat.startWechatAuth();
  }

  leaveApp(): void {
    void host().app.exit();
  }

  async #loginWithCode(code: string, phone: string): Promise<void> {
    const answer = await this.services.userApi.phoneCaptchaLogin(newLoginRequestInfo(code, phone));
    const { data, msg } = answer.data;
    // A refusal is no exception: the backend's own words are shown where it gives any, and the
    // form stays open.
    if (answer.response.status !== 200 || !data) return warn(msg || '验证码错误');
    // Thrown rather than shown, so that `login` logs it and gives its general toast.
    if (data.accessToken === null || data.phone === null) {
      throw new Error('The login is not complete');
    }
    const { user, login } = await whoLoggedIn(data, this.services);
    if (user.code !== 200) return warn(user.msg || '登录失败');
    await loginSuccess(user, login, this.services);
  }

  /**
   * States other than these three change nothing here.
   */
  #followWechat(state: WechatLoginState): void {
    if (state instanceof WechatLoginSuccess) void this.#finishWechat(state.info);
    else if (state instanceof WechatLoginNeedBinding) {
      const { wechatCode, openId } = state;
      // Pushed on top, so going back from the binding returns to this form.
      void appRouter.push(WechatBindRoute({ wechatCode, openId }));
    } else if (state instanceof WechatLoginError) warn(state.message);
  }

  async #finishWechat(info: WechatBindingInfo): Promise<void> {
    try {
      const { user, login } = await whoLoggedIn(info, this.services);
      if (user.code !== 200) return warn(user.msg || '登录失败');
      // `loginSuccess` would replace this page by a fresh login page if the user were missing. The
      // throw keeps the form and its contents.
      if (!user.data) throw new Error('The answer holds no user');
      await loginSuccess(user, login, this.services);
    } catch (error) {
      // The caller drops this promise, so an error has to end here.
      warn(`登录失败: ${errorText(error)}`);
    }
  }

  /**
   * More than a question: without consent it also sets `isShaking` and shows the toast, so callers
   * simply stop. It belongs after the checks that have a toast of their own.
   */
  #checkConsent(): boolean {
    if (this.hasConsented) return true;
    this.isShaking = true;
    warn('请先同意用户协议和隐私条款');
    return false;
  }
}

function warn(text: string): void {
  dialogHost.showToast(text, 'warning');
}
