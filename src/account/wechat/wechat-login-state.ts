import type { WechatBindingInfo } from '../../backend/account-records';

/** Created; WeChat does not know the app yet. */
export class WechatLoginInitial {
  readonly name = 'initial';
}
export class WechatLoginReady {
  readonly name = 'ready';
}
/** WeChat is asked, or asks the user. */
export class WechatLoginLoading {
  readonly name = 'loading';
}
export class WechatLoginSuccess {
  readonly name = 'success';
  constructor(readonly info: WechatBindingInfo) {}
}
/** The WeChat account has no phone number with the maker yet. */
export class WechatLoginNeedBinding {
  readonly name = 'needBinding';
  constructor(
    readonly wechatCode: string,
    readonly openId: string,
  ) {}
}
export class WechatLoginError {
  readonly name = 'error';
  /** Shown as it is. */
  constructor(readonly message: string) {}
}

export type WechatLoginState =
  | WechatLoginInitial
  | WechatLoginReady
  | WechatLoginLoading
  | WechatLoginSuccess
  | WechatLoginNeedBinding
  | WechatLoginError;
