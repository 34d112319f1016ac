import { makeObservable, observableStruct } from 'mobx';
import { newWechatLoginRequestBody } from '../../backend/account-records';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import { setting } from '../../base/settings';
import { host } from '../../host/current';
import type { WechatAnswer } from '../../host/host';
import type { AccountServices } from '../account-services';
import {
  WechatLoginError,
  WechatLoginInitial,
  WechatLoginLoading,
  WechatLoginNeedBinding,
  WechatLoginReady,
  type WechatLoginState,
  WechatLoginSuccess,
} from './wechat-login-state';

/** Asks WeChat who the user is, and the backend who that is to us. */
export class WechatLoginCubit {
  /** A state that says nothing new is not told again. */
  state: WechatLoginState = new WechatLoginInitial();
  /** Goes with the request and comes back with its answer; null when none is awaited. */
  #requestState: string | null = null;

  constructor(
    private readonly api: Pick<AccountServices['api'], 'wechatLoginBinding'>,
    private readonly scope: Scope,
  ) {
    makeObservable(this, { state: observableStruct });
  }

  async initializeWechat(): Promise<void> {
    try {
      await host().wechat.register(setting('wechatAppId'));
      this.#emit(new WechatLoginReady());
    } catch (error) {
      this.#emit(new WechatLoginError(`微信SDK初始化失败: ${errorText(error)}`));
    }
  }

  /** Hears what WeChat answers, as long as the page lives. */
  addSubscriber(listener: (answer: WechatAnswer) => void): void {
    this.scope.add(host().wechat.onAnswer(listener));
  }

  async startWechatAuth(): Promise<void> {
    this.#emit(new WechatLoginLoading());
    this.#requestState = crypto.randomUUID();
    try {
      const isOpened = await host().wechat.requestLogin('snsapi_userinfo', this.#requestState);
      // Not every phone has it, and then no answer follows.
      if (!isOpened) throw new Error('无法打开微信');
    } catch (error) {
      this.#emit(new WechatLoginError(`启动微信授权失败: ${errorText(error)}`));
    }
  }

  /** No code: the user said no. A code that answers no request of ours may be somebody else's. */
  async handleWechatAuthResult({ code, state }: WechatAnswer): Promise<void> {
    if (!code) {
      this.#emit(new WechatLoginError('微信授权码为空'));
    } else if (state !== null && state === this.#requestState) {
      this.#requestState = null;
      await this.#checkWechatBinding(code);
    } else console.warn('WeChat answered a login that nobody asked for');
  }

  async #checkWechatBinding(code: string): Promise<void> {
    try {
      this.#emit(await this.#exchange(code));
    } catch (error) {
      this.#emit(new WechatLoginError(`检查微信绑定状态失败: ${errorText(error)}`));
    }
  }

  async #exchange(code: string): Promise<WechatLoginState> {
    const answer = await this.api.wechatLoginBinding(newWechatLoginRequestBody(code));
    const { code: result, msg, data } = answer.data;
    if (answer.response.status !== 200 || result !== 200) {
      return new WechatLoginError(msg || '微信登录失败');
    }
    if (!data) return new WechatLoginError('微信登录响应数据为空');
    if (data.openid) return new WechatLoginNeedBinding(code, data.openid);
    return data.accessToken ? new WechatLoginSuccess(data) : new WechatLoginError('微信登录失败');
  }

  #emit(state: WechatLoginState): void {
    if (!this.scope.closed) this.state = state;
  }
}
