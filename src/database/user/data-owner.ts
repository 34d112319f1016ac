import { host } from '../../host/current';
import type { DatabaseRepository } from '../database-repository';

/** A log-out leaves it, as it leaves some of the user's data. */
const OWNER = 'data_owner';

interface Owner {
  readonly userId: string | null;
  readonly userName: string | null;
}

/**
 * Whose data is on this phone. He finds it again after a log-out, and when his login ended otherwise;
 * nobody else does. Data without an owner belongs to the first who logs in.
 */
export const dataOwner = {
  async claim(
    { userId, userName }: Owner,
    repository: Pick<DatabaseRepository, 'eraseForNextOwner'>,
  ): Promise<void> {
    const next = userId ?? userName;
    const owner = await host().preferences.get<string>(OWNER);
    if (!next || owner === next) return;
    if (owner !== null) await repository.eraseForNextOwner();
    await host().preferences.set(OWNER, next);
  },
};
