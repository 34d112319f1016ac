import type { RefreshTokenInfo } from './account-records';
import type { AccountTokenStore } from './backend-interceptor';

type Granted = Pick<RefreshTokenInfo, 'accessToken' | 'refreshToken' | 'expiresIn'>;

/** A login that is not stored, or not yet. Whoever asks the backend with it renews it in here. */
export class HeldLogin implements AccountTokenStore {
  token: { accessToken: string; refreshToken: string; expiresIn: number };

  constructor({ accessToken, refreshToken, expiresIn }: Granted) {
    this.token = {
      accessToken: accessToken ?? '',
      refreshToken: refreshToken ?? '',
      expiresIn: expiresIn ?? 0,
    };
  }

  async getToken() {
    return this.token;
  }

  async saveToken(accessToken: string, refreshToken: string, expiresIn: number) {
    this.token = { accessToken, refreshToken, expiresIn };
  }

  /** Refused for good: the next question says so. */
  async deleteToken() {}

  /** Puts it in the place of whatever was stored. */
  storeIn(tokens: AccountTokenStore): Promise<void> {
    const { accessToken, refreshToken, expiresIn } = this.token;
    return tokens.saveToken(accessToken, refreshToken, expiresIn);
  }
}
