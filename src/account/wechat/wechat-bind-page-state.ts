/*
 * Holds what the user types on the binding page and sends it with the WeChat code and id. Asking
 * for an SMS code goes through SmsCode, which keeps the pause between two codes. Binding runs from
 * the request through whoLoggedIn to loginSuccess, and each refusal on the way ends in a toast and
 * leaves the page usable.
 */
import { makeObservable, observable } from 'mobx';
import { newWechatBindingRequestBody } from '../../backend/account-records';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { AccountServices } from '../account-services';
import { loginSuccess } from '../login-success';
import { whoLoggedIn } from '../new-login';
import { PHONE_LENGTH, SmsCode } from '../sms-code';

type BindServices = Pick<AccountServices, 'tokens' | 'userOf' | 'api' | 'sessions'>;

/** Gives a WeChat account its phone number; the answer is the login. */
export class WechatBindPageState {
  phone = '';
  code = '';
  /**
   * Shared by both actions: while a code is being requested, the page also takes the tap away from
   * its binding button.
   */
  isBusy = false;
  readonly smsCode: SmsCode;

  constructor(
    /** The WeChat code and id that the login page got. */
    private readonly wechat: { wechatCode: string; openId: string },
    private readonly services: BindServices,
    scope: Scope,
  ) {
    makeObservable(this, { phone: observable, code: observable, isBusy: observable });
    this.smsCode = new SmsCode(services.api, scope);
  }

  async getCaptcha(): Promise<void> {
    const phone = this.phone.trim();
    // checkPhone comes first, so a wrong number is told even during the pause; the other two
    // conditions stop without a word.
    if (!checkPhone(phone) || this.isBusy || this.smsCode.secondsLeft > 0) return;
    this.isBusy = true;
    // SmsCode shows its own toast on failure and turns a failed call into false, so only success
    // is told here.
    const isSent = await this.smsCode.request(phone, '发送验证码失败');
    this.isBusy = false;
    if (isSent) dialogHost.showToast('验证码发送成功');
  }

  async bindAccount(): Promise<void> {
    const phone = this.phone.trim();
    const code = this.code.trim();
    if (!checkPhone(phone)) return;
    if (code === '') return warn('请输入验证码');
    this.isBusy = true;
    try {
      await this.#bind(phone, code);
    } catch (error) {
      warn(`绑定失败: ${errorText(error)}`);
    } finally {
      this.isBusy = false;
    }
  }

  async #bind(phone: string, captcha: string): Promise<void> {
    const { wechatCode, openId } = this.wechat;
    const { data, response } = await this.services.api.wechatLoginBinding(
      newWechatBindingRequestBody({ code: wechatCode, openid: openId, phone, captcha }),
    );
    // Both the HTTP status and the code in the body must be 200; either alone may hide a refusal.
    if (response.status !== 200 || data.code !== 200) return warn(data.msg || '绑定失败');
    // A body with code 200 can still lack a token, and without one there is no login to ask about.
    if (!data.data?.accessToken) return warn('绑定失败');
    // The login is only held at this point; loginSuccess gets it after the user's record has come
    // back with 200.
    const { user, login } = await whoLoggedIn(data.data, this.services);
    if (user.code !== 200) return warn(user.msg || '绑定失败');
    dialogHost.showToast('绑定成功');
    await loginSuccess(user, login, this.services);
  }
}

function checkPhone(phone: string): boolean {
  // Only the length counts, not the characters: 13900001234 has 11 and passes, 1390000123 has 10
  // and is refused.
  if (phone.length === PHONE_LENGTH) return true;
  warn(phone === '' ? '请输入手机号' : '请输入正确的手机号');
  return false;
}

function warn(text: string): void {
  dialogHost.showToast(text, 'warning');
}
