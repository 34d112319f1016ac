import { AppUserIdManager, type DriveType } from '../../app/app-user-id-manager';
import { host } from '../../host/current';

interface UntoldRemoval {
  readonly type: DriveType;
  /** The drive's account, as the backend names it. */
  readonly appUserId: string;
}

const UNTOLD = 'untold_removals';

/**
 * Drives that were removed while the backend could not be reached. It still has their accounts, and
 * would connect them again at the next start.
 */
export const UntoldRemovals = {
  list: async () => (await host().preferences.get<UntoldRemoval[]>(UNTOLD)) ?? [],

  async includes(type: string, appUserId: string | null): Promise<boolean> {
    const removals = await this.list();
    return removals.some((each) => each.type === type && each.appUserId === appUserId);
  },

  async remember(type: DriveType): Promise<void> {
    const appUserId = await AppUserIdManager.getAppUserIdByType(type);
    if (!appUserId) return;
    const removal = { type, appUserId };
    await this.forget(removal);
    await host().preferences.set(UNTOLD, [...(await this.list()), removal]);
  },

  async forget({ type, appUserId }: UntoldRemoval): Promise<void> {
    const removals = await this.list();
    const others = removals.filter((each) => each.type !== type || each.appUserId !== appUserId);
    await host().preferences.set(UNTOLD, others);
  },

  forgetAll: () => host().preferences.remove(UNTOLD),
};
