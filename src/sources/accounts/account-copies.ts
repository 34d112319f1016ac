import { AppUserIdManager, isDriveType } from '../../app/app-user-id-manager';
import type { AccountBody } from '../../backend/source-accounts';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import type { DatabaseRepository } from '../../database/database-repository';
import type { AccountCopy } from '../../database/logins/account-operations';
import { sourceKind } from './source-kinds';

/** How the backend hears that a source has another login, or is gone. */
export function sendAccountCopies(
  repository: DatabaseRepository,
  backend: Pick<VelmoraApiService, 'addResourceLibraryAccount'>,
): void {
  repository.outbox.sendBy('account', async ({ change }, latest) => {
    const { type, account, name, isRemoved } = change;
    if (isRemoved) return repository.dropAccount(type, account);
    if (latest) return backend.addResourceLibraryAccount(latest as AccountCopy);
    const copy = await copyOf(repository, type, account);
    // It was removed since, which is told by itself.
    if (!copy) return true;
    return backend.addResourceLibraryAccount({ ...copy, accountName: name ?? copy.accountName });
  });
}

async function copyOf(
  repository: DatabaseRepository,
  type: string,
  appUserId: string,
): Promise<AccountBody | null> {
  if (isDriveType(type) && (await AppUserIdManager.getAppUserIdByType(type)) !== appUserId) {
    return null;
  }
  const id = isDriveType(type) ? '' : appUserId;
  const connected = (await sourceKind(type)?.connected(repository)) ?? [];
  return (await connected.find((source) => source.id === id)?.backup?.()) ?? null;
}
