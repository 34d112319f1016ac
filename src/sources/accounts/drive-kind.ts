/*
 * Turns the description of a cloud drive into a SourceKind with at most one connected source,
 * present as long as a login is stored. Two things make up a connected drive: the login in the
 * repository and the account's id in AppUserIdManager. Backup needs both, and restoring compares
 * both with the backend's copy. Removal tells the backend first when the user asks for it, and
 * only then clears films and login.
 */
import { AppUserIdManager, type DriveType } from '../../app/app-user-id-manager';
import type { Route } from '../../app/route';
import { toJsonText } from '../../base/json';
import { errorText } from '../../base/mask-secrets';
import type { DatabaseRepository } from '../../database/database-repository';
import type { DriveLogin } from '../../database/logins/token-operations';
import { host } from '../../host/current';
import type { BrowseArgs, ContentType } from '../../routes/routes';
import { loginCopy } from '../drives/login-copy';
import type {
  Availability,
  MediaSourceAvailabilityService,
} from './media-source-availability-service';
import type { ConnectedSource, KeptAccount, Restored, SourceKind } from './source-kind';

interface Drive {
  readonly type: DriveType;
  readonly label: string;
  readonly icon: string;
  readonly login: (args: { isScraper: boolean; contentType: ContentType }) => Route;
  readonly show: (args: BrowseArgs) => Route;
  readonly check?: (availability: MediaSourceAvailabilityService) => Promise<Availability>;
  readonly removalQuestion: string;
  /** Said in the log when it was removed without the backend; without it the drive then stays. */
  readonly removedAlone?: string;
  /** Its login page leaves cookies behind, with which the next user would be logged in at once. */
  readonly logsInByWebView?: true;
}

/** A cloud drive: one account at a time, whose login lies in a table of its own. */
export function drive(drive: Drive): SourceKind {
  const { type, label, icon } = drive;
  const kind: SourceKind = {
    type,
    family: 'drive',
    label,
    icon,
    async connected(repository) {
      const login = await repository.driveLogin(type).get();
      return login ? [connectedDrive(login)] : [];
    },
    add: (contentType) => drive.login({ isScraper: true, contentType }),
    // The connection id is ignored, as there is one account at most.
    browse: (_, how) => drive.show({ isScraper: true, ...how }),
    remove: (_, { repository }, isByUser) => remove(drive, repository, isByUser),
    restore: (repository, account) => restoreDrive(type, repository, account),
  };
  const connectedDrive = (login: DriveLogin): ConnectedSource => ({
    kind,
    id: '',
    name: label,
    detail: '',
    check: drive.check,
    removalQuestion: drive.removalQuestion,
    async backup() {
      const appUserId = await AppUserIdManager.getAppUserIdByType(type);
      // The login is the one read by connected(), while the app user id is looked up at the time
      // of the backup.
      const configInfo = toJsonText(loginCopy.write(login));
      return appUserId ? { accountName: label, configInfo, type, appUserId } : null;
    },
  });
  return kind;
}

async function remove(
  { type, removedAlone, logsInByWebView }: Drive,
  repository: DatabaseRepository,
  isByUser: boolean,
): Promise<void> {
  if (isByUser) {
    try {
      // Told before anything is deleted here: for a drive without `removedAlone` the error then
      // leaves films and login as they were.
      await repository.dropDriveAccounts(type);
    } catch (error) {
      if (!removedAlone) throw error;
      console.log(removedAlone + errorText(error));
      const appUserId = await AppUserIdManager.getAppUserIdByType(type);
      // Notes the removal for later delivery, and keeps an older list from bringing the drive back
      // meanwhile.
      if (appUserId) repository.unshareAccount(type, appUserId);
    }
  }
  await repository.deleteScraperMediaByType(type);
  await repository.driveLogin(type).delete();
  // Skipped when another device removed the drive.
  if (isByUser && logsInByWebView) await host().webView.clearData();
}

/**
 * Settles whether the phone or the backend's copy has the newer login. Null leaves the phone as it
 * is.
 */
async function restoreDrive(
  type: DriveType,
  repository: DatabaseRepository,
  { appUserId, config: kept, listedAt }: KeptAccount,
): Promise<Restored | null> {
  if ((await repository.accountChange(type, appUserId, listedAt)) === 'removed') return null;
  const ownId = await AppUserIdManager.getAppUserIdByType(type);
  // A kept id 'u2' beside an own id 'u1' is new, and so is one where the phone has none; a copy
  // without an id is not.
  const isNew = Boolean(appUserId) && appUserId !== ownId;
  const login = await repository.driveLogin(type).get();
  const isUntold = (await repository.accountChange(type, ownId, listedAt)) === 'shared';
  // Equal times count for the phone: a login updated at 100 stays against a list made at 100. One
  // that was shared since the list stays whatever its time.
  if (login && (login.updateTime >= listedAt || isUntold)) {
    // The phone has a newer login than the list; it may even be that of another account.
    return isNew ? null : { isNew, isUsable: Boolean(appUserId) };
  }
  if (isNew) await AppUserIdManager.setAppUserIdByType(type, appUserId!);
  const { accessToken, refreshToken, expiresIn } = loginCopy(kept);
  // A missing expiry does not matter and is saved as 0, but both tokens and the id must be there,
  // or the stored login is not touched.
  const isUsable = accessToken !== null && refreshToken !== null && Boolean(appUserId);
  if (isUsable) await repository.driveLogin(type).save(accessToken, refreshToken, expiresIn ?? 0);
  return { isNew, isUsable };
}
