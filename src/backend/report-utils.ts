/*
 * Sends a report to the account API when a page calls in, and keeps the client id that goes with
 * it. reportAutofillByApp waits for whenIdle, gathers the version, the client id and the user, and
 * hands the finished record to reportByApp, which signs and sends it. Both catch and log their own
 * errors, so a page can call them without handling a failure.
 */
import { CryptoUtils } from '../base/crypto-utils';
import { whenIdle } from '../base/give-way';
import { errorText } from '../base/mask-secrets';
import { setting } from '../base/settings';
import { host } from '../host/current';
import { APP_NAME } from './account-records';
import type { CurrentUser } from './current-user';
import { responseText } from './envelope';
import type { AppStartReportData, UserApiService } from './user-api-service';

const CLIENT_ID_PREFERENCE = 'report_client_id';

/** Tells the account API that a page was opened. A failure concerns nobody. */
export class ReportUtils {
  constructor(
    private readonly api: Pick<UserApiService, 'appReport'>,
    private readonly user: CurrentUser,
  ) {}

  /** `showType`: true from the main page, false from a detail page. */
  async reportAutofillByApp(showType: boolean): Promise<void> {
    try {
      await whenIdle();
      const { version } = await host().device.package();
      const clientId = await this.getClientId();
      // Not awaited: the caller goes on once the request has started. reportByApp catches its own
      // errors, so no rejection is left unhandled.
      void this.reportByApp({
        appName: APP_NAME,
        clientId,
        clientIp: '',
        clientType: 'androidPhone',
        clientVersion: version,
        createTime: Date.now(),
        dataId: this.generateDataId(),
        devTenantId: setting('tenantId'),
        userId: this.user.info?.userId ?? '',
        showType,
      });
    } catch (error) {
      console.error(`ReportUtils Error in reportAutofillByApp: ${errorText(error)}`);
    }
  }

  /** Never fails. */
  async reportByApp(report: AppStartReportData): Promise<void> {
    console.info('ReportUtils reportByApp, appStartReportData:', report);
    try {
      // The sign covers the `dataId` alone, so it must be made from the same one that travels in
      // the report.
      const sign = this.generateSign(report.dataId ?? '');
      const { data } = await this.api.appReport(report, { sign });
      console.info(`ReportUtils reportByApp, response: ${responseText(data)}`);
    } catch (error) {
      console.error(`ReportUtils Error in reportByApp: ${errorText(error)}`);
    }
  }

  /** One id for this installation, for good. */
  async getClientId(): Promise<string> {
    // Made before the try, so that there is an id to return even when the preferences throw. Such
    // an id may last for this one call.
    const fresh = randomId();
    try {
      const { preferences } = host();
      const stored = await preferences.get<string>(CLIENT_ID_PREFERENCE);
      // An empty stored text counts as none and is replaced by the fresh id.
      if (stored) return stored;
      await preferences.set(CLIENT_ID_PREFERENCE, fresh);
    } catch (error) {
      console.error(`ReportUtils Error getting clientId: ${errorText(error)}`);
    }
    return fresh;
  }

  generateDataId(): string {
    return `${Date.now()}${randomId()}`;
  }

  generateSign(dataId: string): string {
    return CryptoUtils.md5String(dataId).slice(0, 8);
  }
}

/** 16 random bytes in the groups of a UUID. */
function randomId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  // padStart keeps two digits for small bytes: 10 gives "0a". Without it the text could fall short
  // of 32 digits and the groups below would shift.
  const digits = [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('');
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
