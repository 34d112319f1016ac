import type { Call, StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import type { Accounts, User } from './accounts';
import {
  checkCredential,
  checkSignature,
  type Keys,
  md5,
  tokenExpired,
  userOfCall,
} from './checks';
import { refusal, refused, success } from './envelope';

/** Phone numbers that end so belong to accounts that may not log in. */
const BLOCKED = /0000$/;
/** Who logs in by one click when the token names no phone number. */
const ONE_CLICK_PHONE = '13800138000';

type Body = Record<string, unknown>;

/** The account API: logins, tokens, the account's own data. */
export class AccountApi {
  constructor(
    private server: StandinServer,
    private accounts: Accounts,
    private store: Store,
    private keys: Keys,
    /** Where SMS codes go. */
    private say: (line: string) => void,
  ) {
    const user = '/tarnwickNorthbound/v1/user/';
    this.#open('POST', `${user}captcha`, (call) => this.#captcha(call.json()));
    this.#open('POST', `${user}login`, (call) => this.#smsLogin(call.json()));
    this.#open('POST', `${user}oneClickLogin`, (call) => this.#oneClickLogin(call.json()));
    this.#open('POST', `${user}refreshToken`, (call) => this.#refresh(call.query));
    this.#open('POST', '/tarnwickNorthbound/v1/weChat/login', (call) => this.#wechat(call.json()));
    this.#open('POST', '/tarnwickOperation/v1/app/report', (call) => this.#report(call));
    this.#forUser('GET', `${user}consumerUserDetailId`, ({ nickName, phone }) =>
      success({ nickName, userName: phone, phone }),
    );
    this.#forUser('PUT', `${user}appUserUpdate`, (who, call) => this.#update(who, call.json()));
    this.#forUser('POST', `${user}unregister`, (who) => {
      accounts.remove(who);
      return success();
    });
    this.#forUser('POST', '/tarnwickNorthbound/v1/zelMovie/scanningCodeLogin', (who, call) =>
      this.#television(who, call.json()),
    );
    // The phone's owner reads the code in a message; a test asks here.
    server.route('GET', '/standin/captcha', ({ query }) => ({
      captcha: accounts.captcha(query.get('phone') ?? '') ?? null,
    }));
  }

  #open(method: string, path: string, answer: (call: Call) => unknown): void {
    this.server.route(method, path, (call) => {
      checkSignature(call, this.keys);
      checkCredential(call, this.keys);
      return answer(call);
    });
  }

  #forUser(method: string, path: string, answer: (user: User, call: Call) => unknown): void {
    this.#open(method, path, (call) => {
      const user = userOfCall(call, this.accounts);
      return user ? answer(user, call) : tokenExpired();
    });
  }

  #captcha({ phone, devTenantId }: Body): object {
    this.#checkTenant(devTenantId);
    if (!isPhone(phone)) return refusal('手机号格式不正确');
    const code = this.accounts.newCaptcha(phone);
    this.say(`短信验证码 ${phone}: ${code}`);
    return success({ expireTime: '300' });
  }

  #smsLogin(body: Body): object {
    this.#checkTenant((body.devTenantIds as unknown[])?.[0]);
    this.#checkTenant((body.tenantIdList as unknown[])?.[0]);
    const { phone, captcha, grant_type, scope } = body;
    if (grant_type !== 'password' || scope !== 'all') return refusal('不支持的登录方式');
    if (!isPhone(phone) || !this.accounts.takeCaptcha(phone, `${captcha}`)) {
      return refusal('验证码错误或已过期');
    }
    return this.#login(phone);
  }

  #oneClickLogin({ oneClickLoginAccessToken: token, devTenantId }: Body): object {
    this.#checkTenant(devTenantId);
    if (typeof token !== 'string' || !token) return refusal('一键登录失败');
    return this.#login(/1\d{10}/.exec(token)?.[0] ?? ONE_CLICK_PHONE);
  }

  /**
   * A WeChat code is the person's WeChat name, a "-" and anything that makes it new. Somebody who
   * has no phone number here yet gets an openid instead of tokens and comes back with both.
   */
  #wechat({ code, wechatOpenid, phone, captcha, devTenantId, appKey }: Body): object {
    this.#checkTenant(devTenantId);
    if (appKey !== 'WeiMoLaAPP' || typeof code !== 'string' || !code) {
      return refusal('微信授权失败');
    }
    const openid = `openid_${md5(code.replace(/-[^-]*$/, '')).slice(0, 21)}`;
    const unionid = `unionid_${openid.slice(-20)}`;
    if (wechatOpenid) {
      if (wechatOpenid !== openid) return refusal('微信授权已过期，请重新登录');
      if (!isPhone(phone) || !this.accounts.takeCaptcha(phone, `${captcha}`)) {
        return refusal('验证码错误或已过期');
      }
      const answer = this.#login(phone, { openid: '', unionid });
      if (!isBlocked(phone)) this.accounts.bindWechat(openid, this.accounts.userOfPhone(phone));
      return answer;
    }
    // The same code again is somebody else's attempt.
    if (this.store.get('wechat-code', '', code)) return refusal('微信授权码已使用');
    this.store.put('wechat-code', '', code, true);
    const user = this.accounts.userOfWechat(openid);
    return user ? this.#login(user.phone, { openid: '', unionid }) : success({ openid, unionid });
  }

  #login(phone: string, more: object = {}): object {
    if (isBlocked(phone)) return refusal('该账号已被停用，请联系客服');
    return success({ ...this.accounts.newTokens(this.accounts.userOfPhone(phone)), ...more });
  }

  /** A refused renewal has an HTTP status of its own, so that it cannot be taken for a bad network. */
  #refresh(query: URLSearchParams): object {
    this.#checkTenant(query.get('devTenantId'));
    if (query.get('grant_type') !== 'refresh_token' || query.get('scope') !== 'all') {
      throw refused(400, '不支持的授权类型');
    }
    const user = this.accounts.takeRefreshToken(query.get('refresh_token') ?? '');
    if (!user) throw refused(400, '刷新令牌无效或已使用');
    return success(this.accounts.newTokens(user));
  }

  #update(user: User, { nickName, userEmail }: Body): object {
    if (typeof nickName !== 'string' || !nickName.trim()) return refusal('昵称不能为空');
    this.accounts.save({ ...user, nickName, email: (userEmail as string) ?? user.email });
    return success();
  }

  /** Logs a TV in. A code that holds "expired" has run out. The TV shows up among the devices. */
  #television(user: User, { requestCode, publicCloudClientSecret, devTenantId }: Body): object {
    this.#checkTenant(devTenantId);
    if (publicCloudClientSecret !== this.keys.scanCodeClientSecret) return refusal('密钥错误');
    if (typeof requestCode !== 'string' || !requestCode) return refusal('二维码无效');
    if (requestCode.includes('expired')) return refusal('二维码已过期');
    this.store.put('device', user.userId, md5(requestCode), {
      deviceName: '客厅电视',
      deviceType: 'box',
      time: Date.now(),
      deleteFlag: 0,
    });
    return success();
  }

  #report({ headers, json }: Call): object {
    const { dataId, appName, devTenantId } = json<Body>();
    this.#checkTenant(devTenantId);
    const signed = headers.sign === md5(`${dataId}`).slice(0, 8);
    return signed && appName === 'WeiMoLaAPP' ? success() : refusal('签名错误');
  }

  #checkTenant(tenantId: unknown): void {
    if (tenantId !== this.keys.tenantId) throw refused(400, '租户不存在');
  }
}

function isPhone(phone: unknown): phone is string {
  return typeof phone === 'string' && /^1\d{10}$/.test(phone);
}

function isBlocked(phone: string): boolean {
  return BLOCKED.test(phone);
}
