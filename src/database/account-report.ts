import { AppUserIdManager, isDriveType } from '../app/app-user-id-manager';

/** The id under which the server files what belongs to a source. */
export async function accountIdOf(source: {
  scraperType: string | null;
  connectionId: string | null;
}): Promise<string | null> {
  if (!isDriveType(source.scraperType)) return source.connectionId;
  return AppUserIdManager.getAppUserIdByType(source.scraperType);
}

/** Tells the server without waiting: its answer decides nothing, the change here stands either way. */
export function tellServer(call: () => Promise<unknown>): void {
  (async () => call())().catch(() => undefined);
}
