/*
 * Exchanges a user name and a password for a token in up to two requests: the login itself and
 * then, except for one kind of server, a question for its name and version made with the new
 * token. Both run inside a wrapper that puts a problem text before whatever went wrong, and both
 * accept no status but 200. If the second request fails, the whole login fails.
 */
import { isAxiosError } from 'axios';
import type { HttpClient } from '../base/http/http-client';
import type { Answer } from '../base/http/operation';
import { errorText } from '../base/mask-secrets';
import type { EmbyAuthHelper } from './emby-auth-helper';
import { MediaServerCompat, type ServerAddress } from './media-server-compat';
import { serviceOf } from './server-calls';

export interface ServerLogin {
  readonly username: string | null;
  readonly password: string | null;
}

/** What a login brings. */
export interface EmbyConnectionInfo {
  /** The server's id of the user. */
  readonly id: string;
  readonly accessToken: string;
  readonly serverName: string | null;
  readonly version: string | null;
}

/** These servers are not asked for it. */
const FEINIU = { serverName: '飞牛影视', version: '1.0.0' };

/** Turns a name and a password into a token. */
export async function logInToServer(
  client: HttpClient,
  auth: EmbyAuthHelper,
  server: ServerAddress,
  { username, password }: ServerLogin,
): Promise<EmbyConnectionInfo> {
  // An empty name ends here, before any request; the password may be null and is passed on as it
  // is.
  if (!username) throw new Error('请输入用户名');
  const compat = MediaServerCompat.fromConnection(server);
  const service = serviceOf(server, client);

  const login = await explained('用户名密码认证失败', async () => {
    const headers = compat.authHeaders(await auth.generateAuthHeader(server));
    return only200(await service.logIn({ Username: username, Pw: password }, headers));
  });
  const id = login.User?.Id;
  const accessToken = login.AccessToken;
  // A status of 200 is not enough: the id or the token can still be absent, and an empty text
  // counts as absent, too.
  if (!id || !accessToken) throw new Error('服务器没有返回登录信息');
  if (server.serviceType === 'flybull') return { id, accessToken, ...FEINIU };

  return explained('无法获取系统信息', async () => {
    // The id and the token of this login are laid over the server's values, so the second request
    // is made as the user.
    const header = await auth.generateAuthHeader({ ...server, userId: id, accessToken });
    const info = only200(await service.getSystemInfo(compat.authHeaders(header)));
    return { id, accessToken, serverName: info.ServerName, version: info.Version };
  });
}

function only200<T>({ data, response }: Answer<T>): T {
  if (response.status !== 200) throw new Error(`HTTP ${response.status}`);
  return data;
}

async function explained<T>(problem: string, task: () => Promise<T>): Promise<T> {
  try {
    // The `await` keeps a rejection inside this `try`; a bare return would let it pass without the
    // problem text.
    return await task();
  } catch (error) {
    // A response with 401 gives "用户名密码认证失败: HTTP 401 - " and the error's text; an axios error
    // without a response says "HTTP null".
    const status = isAxiosError(error) ? `HTTP ${error.response?.status ?? null} - ` : '';
    throw new Error(`${problem}: ${status}${errorText(error)}`);
  }
}
