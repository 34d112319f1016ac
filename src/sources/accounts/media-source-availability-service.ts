import { AppUserIdManager, type DriveType } from '../../app/app-user-id-manager';
import {
  guangyaTokenResp,
  type RefreshAccountTokenResp,
  type RefreshToken115Data,
} from '../../backend/drive-token-records';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { objectOrNothing } from '../../base/json-readers';
import { readServerPlace } from '../../base/server-place';
import type { DatabaseRepository } from '../../database/database-repository';
import type { Host } from '../../host/host';

const PORT_LIMIT = 2000;
const DRIVE_LIMIT = 8000;

/** True: usable; false: not, or its login was refused; null: nobody can tell now. */
export type Availability = boolean | null;
type NewToken = { [Key in keyof RefreshToken115Data]: NonNullable<RefreshToken115Data[Key]> };

/** Answers whether a source can be used right now. Nothing is kept, and nothing ever fails. */
export class MediaSourceAvailabilityService {
  constructor(
    private readonly repository: Pick<DatabaseRepository, 'driveLogin'>,
    private readonly backend: Pick<VelmoraApiService, 'getAccountToken'>,
    private readonly network: Pick<Host['network'], 'reaches'>,
  ) {}

  /**
   * Whether a server takes connections at one of these ports, asked one after the other; an address
   * that names its port counts alone.
   */
  async checkTcpHost(address: string | null, ports: readonly number[]): Promise<boolean> {
    const { host, port: own } = readServerPlace(address ?? '');
    if (!host) return false;
    for (const port of own === null ? ports : [own]) {
      if (await this.network.reaches(host, port, PORT_LIMIT).catch(() => false)) return true;
    }
    return false;
  }

  readonly check115 = () => this.#checkPanViaBackend('115', readDriveToken);
  readonly check123 = () => this.#checkPanViaBackend('123', readDriveToken);
  readonly checkGuangya = () =>
    this.#checkPanViaBackend('guangya', (_, body) => {
      const token = objectOrNothing(guangyaTokenResp)((body as { data?: unknown }).data);
      return token && isWhole(token) ? token : null;
    });

  /**
   * The backend renews the login of its copy, and with that the phone's old one ends: the new one
   * is stored, unless the user has removed the drive meanwhile.
   */
  async #checkPanViaBackend(
    type: DriveType,
    readToken: (answer: RefreshAccountTokenResp, body: unknown) => NewToken | null,
  ): Promise<Availability> {
    const login = this.repository.driveLogin(type);
    try {
      const old = await login.get();
      const appUserId = await AppUserIdManager.getAppUserIdByType(type);
      if (!old || !appUserId) return false;
      const signal = AbortSignal.timeout(DRIVE_LIMIT);
      const asked = await this.backend.getAccountToken({ type, appUserId }, { signal });
      if (asked.data.code !== 200) return null;
      const token = readToken(asked.data, asked.response.data);
      if (!token) return false;
      const { access_token, refresh_token, expires_in } = token;
      const renewed = {
        accessToken: access_token,
        refreshToken: refresh_token,
        expiresIn: expires_in,
      };
      await login.renew(old, renewed).catch(() => {});
      return true;
    } catch {
      return null;
    }
  }
}

function readDriveToken({ data }: RefreshAccountTokenResp): NewToken | null {
  const isGranted = data?.state === 1 && data.code === 0;
  return isGranted && data.data && isWhole(data.data) ? data.data : null;
}

function isWhole(token: RefreshToken115Data): token is NewToken {
  return token.access_token !== null && token.refresh_token !== null && token.expires_in !== null;
}
