import { KeptValue } from '../../app/kept-value';
import { type BaseResponseInfo, isSuccess } from '../../backend/envelope';
import type { AccountBody } from '../../backend/source-accounts';
import type { VelmoraApiService } from '../../backend/velmora-api-service';

const untaken = new KeptValue<readonly string[]>('untaken_logins', []);

/**
 * The backend keeps a copy of each drive's login for the user's other devices, and this phone gets it
 * back at each start. Until the backend has taken the latest login, its copy is one that has ended.
 */
export const LoginCopies = {
  async send(
    backend: Pick<VelmoraApiService, 'addResourceLibraryAccount'>,
    copy: Partial<AccountBody> & { readonly type: string },
  ): Promise<BaseResponseInfo> {
    const others = (types: readonly string[]) => types.filter((type) => type !== copy.type);
    await untaken.change((types) => [...others(types), copy.type]);
    const { data } = await backend.addResourceLibraryAccount(copy);
    if (isSuccess(data)) await untaken.change(others);
    return data;
  },

  async isTaken(type: string): Promise<boolean> {
    return !(await untaken.get()).includes(type);
  },
};
