import { SourceError } from '../source-driver';
import type { GrantedToken } from './drive-sign-in';

/** Of an answer that is the token itself; `lifetime` counts where it does not tell its own. */
export function bareToken(
  answer: Readonly<Record<'access_token' | 'refresh_token', string | null>> & {
    readonly expires_in: number | null;
  },
  lifetime: number,
): GrantedToken {
  const { access_token: accessToken, refresh_token, expires_in } = answer;
  if (!accessToken) throw new SourceError('refused', '登录失败：授权失败');
  const expiresIn = expires_in ?? lifetime;
  return { accessToken, refreshToken: refresh_token ?? '', expiresIn, answer };
}
