/**
 * Addresses, ids and keys of the outside servers. The app reads them as `host.settings`.
 *
 * The values here are made up: the stand-ins know them, nobody else does. Real ones come from the
 * environment of the host, e.g. `MEDIA_API_ADDRESS` for `mediaApiAddress`. A setting that a stand-in
 * or the environment brings along needs no line here; this list says what there is.
 */
export const standinSettings = {
  /** Account API; requests that begin with this address are signed. The stand-ins fill it in. */
  accountApiAddress: '',
  /** Media API: metadata, scan results, history, collections; also the drives' login callbacks. */
  mediaApiAddress: '',
  /** Metadata image service; pictures lie under /t/p/. The stand-ins fill it in. */
  imageServiceAddress: '',
  /** Server of the policy pages under /privacypolicy/. */
  policyAddress: '',
  /** Server that takes log archives under /monitor/. */
  logServerAddress: '',

  /** The 115 drive: its API, and the pages on which users sign in. The stand-ins fill them in. */
  pan115ApiAddress: '',
  pan115PassportAddress: '',
  /** The app's id there: 9 digits. */
  pan115ClientId: '100000115',

  /** The 123 drive: its API, and the pages on which users sign in. The stand-ins fill them in. */
  pan123ApiAddress: '',
  pan123AuthorizeAddress: '',
  /** The app's id there: 32 lower-case letters and digits. */
  pan123ClientId: 'standin123standin123standin12300',

  /** The Guangya drive: its API, its account API, and the pages on which users sign in. */
  guangyaApiAddress: '',
  guangyaAccountAddress: '',
  guangyaWebAddress: '',
  /** The app's id there: 16 letters and digits. */
  guangyaClientId: 'standinGuangya00',
  /** 19 lower-case letters and digits. */
  guangyaProjectId: 'standinguangya00000',
  /** Signs the requests to its API: 16 letters and digits. */
  guangyaSigningSecret: 'standinSecret000',

  /** The Aliyun drive: its API, with the page on which users sign in. The stand-in fills it in. */
  aliyunApiAddress: '',
  /** The app's id and secret there: 32 hexadecimal characters each. */
  aliyunClientId: '5d0f2c7a91be4e6388a1c04f7b6d23e9',
  aliyunClientSecret: 'b82e6f1d40c7495aa3f95e0c1d7742b6',

  /** The Baidu drive: its API, and where its logins live. The stand-in fills them in. */
  baiduApiAddress: '',
  baiduLoginAddress: '',
  /** The app's id and secret there: 32 letters and digits each. */
  baiduClientId: 'StandinBaiduClient00000000000001',
  baiduClientSecret: 'StandinBaiduSecret00000000000001',
  /** 9 digits. */
  baiduDeviceId: '100000203',

  /** The Douban film site, and how its pages and its pictures are told by their address. */
  doubanAddress: 'https://films.standin.invalid/',
  doubanDomain: 'films.standin.invalid',
  doubanImageDomain: 'film-pictures.standin.invalid',

  /** Header "appKey" of the account API: 8 digits. */
  accountAppKey: '40917263',
  /** HMAC key of the account API's signature: 32 hexadecimal characters. */
  accountSigningKey: '7647f16327a6ce0ba959762219c4ab0c',
  /** Basic credential of every backend request: 52 Base64 characters. */
  backendCredential: 'c3RhbmRpbi1hcHA6NzljZjdlZDdkNTliMWY3Yjc5N2YwNjk2Yzg=',
  /** Basic credential of addresses that hold "zelMovie": 32 Base64 characters. */
  scanLoginCredential: 'c3RhbmRpbi1zY2FuOjJjNWM4YmUzZjQ1',
  /** Secret inside the TV login's body: 15 characters, a word, an underscore and a word. */
  scanCodeClientSecret: 'standin_tvlogin',
  /** 19 digits; a text, because a number would lose the last ones. */
  tenantId: '9204816735501928374',
  /** Salt of signed field lists (log upload): 32 hexadecimal characters. */
  signSalt: 'e19c07a937c85cf88a1443b5a0f37119',
  /** Application key of the log server: 32 hexadecimal characters. */
  logAppKey: 'ce9f4324e7d4110e8d75657ab7745c31',

  /** What the stand-in host answers for a one-click login; empty sends users to the login page. */
  oneClickLoginToken: 'one-click-13800138000',
  /** Id under which the app registers with WeChat: 18 characters. */
  wechatAppId: 'wx00standin0000000',
  wechatUniversalLink: 'https://app.standin.invalid/',
};

/** Settings by name: made-up values, what the stand-ins say, then the environment, the last wins. */
export function hostSettings(
  fromStandins: Record<string, string> = {},
  environment: Record<string, string | undefined> = process.env,
): Record<string, string> {
  const settings: Record<string, string> = { ...standinSettings, ...fromStandins };
  for (const name of Object.keys(settings)) {
    const value = environment[environmentName(name)];
    if (value !== undefined) settings[name] = value;
  }
  return settings;
}

/** "mediaApiAddress" is set by MEDIA_API_ADDRESS. */
function environmentName(setting: string): string {
  return setting.replace(/[A-Z]/g, (letter) => `_${letter}`).toUpperCase();
}
