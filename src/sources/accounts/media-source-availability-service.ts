import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { answerOf } from '../../base/http/http-client';
import { readServerPlace } from '../../base/server-place';
import type { WebDavConnection } from '../../database/connections/web-dav-connection';
import type { DatabaseRepository } from '../../database/database-repository';
import type { Host } from '../../host/host';
import { fetchDriveToken, type RelayedDrive } from '../drives/fetch-drive-token';
import type { Sources } from '../sources';
import type { WebDavManager } from '../webdav/web-dav-manager';

const PORT_LIMIT = 2000;
const DRIVE_LIMIT = 8000;
const WEB_DAV_LIMIT = 8000;

/** True: usable; false: not, or its login was refused; null: nobody can tell now. */
export type Availability = boolean | null;

/** Answers whether a source can be used right now. Nothing is kept, and nothing ever fails. */
export class MediaSourceAvailabilityService {
  constructor(
    private readonly repository: Pick<DatabaseRepository, 'driveLogin'>,
    private readonly backend: Pick<VelmoraApiService, 'getAccountToken'>,
    private readonly network: Pick<Host['network'], 'reaches'>,
    private readonly webDav: Pick<WebDavManager, 'testConnection'>,
    private readonly sources: Pick<Sources, 'of'>,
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

  /** Whether a server lets us in and shows its files in time. */
  async checkWebDav(connection: WebDavConnection): Promise<boolean> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tooLate = new Promise<boolean>((resolve) => {
      timer = setTimeout(resolve, WEB_DAV_LIMIT, false);
    });
    const isThere = await Promise.race([this.webDav.testConnection(connection), tooLate]);
    clearTimeout(timer);
    return isThere;
  }

  readonly check115 = () => this.#checkPanViaBackend('115');
  readonly check123 = () => this.#checkPanViaBackend('123');
  readonly checkGuangya = () => this.#checkPanViaBackend('guangya');
  readonly checkAliyun = () => this.#checkAtDrive('aliyun');
  readonly checkBaidu = () => this.#checkAtDrive('baidu');

  /**
   * The backend renews the login of its copy, and with that the phone's old one ends: the new one
   * is stored, unless the user has removed the drive meanwhile.
   */
  async #checkPanViaBackend(type: RelayedDrive): Promise<Availability> {
    const login = this.repository.driveLogin(type);
    try {
      const old = await login.get();
      if (!old) return false;
      const outcome = await fetchDriveToken(this.backend, type, AbortSignal.timeout(DRIVE_LIMIT));
      if (outcome.type === 'no answer') return null;
      if (outcome.type !== 'token') return false;
      await login.renew(old, outcome.token).catch(() => {});
      return true;
    } catch {
      return null;
    }
  }

  /** The drive is asked whose login it is; that it answers is enough. */
  async #checkAtDrive(type: 'aliyun' | 'baidu'): Promise<Availability> {
    try {
      if (!(await this.repository.driveLogin(type).get())) return false;
      const limit = AbortSignal.timeout(DRIVE_LIMIT);
      const tooLate = new Promise<null>((resolve) => {
        limit.addEventListener('abort', () => resolve(null));
      });
      const account = this.sources.of(type).signIn!.fetchAccount();
      return await Promise.race([account.then(() => true), tooLate]);
    } catch (error) {
      return answerOf(error) ? false : null;
    }
  }
}
