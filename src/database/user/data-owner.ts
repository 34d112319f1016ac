import { host } from '../../host/current';
import type { DatabaseRepository } from '../database-repository';

/** A log-out leaves it, as it leaves some of the user's data. */
const OWNER = 'data_owner';

interface User {
  readonly userId: string | null;
  readonly userName: string | null;
}

interface Owner extends User {
  /** The id or name by which he was known first. */
  readonly key: string;
  /**
   * Whose login the phone has: his; that of somebody who could not be told; none since he logged out.
   * A login that merely ended is still his. Null in what older versions wrote.
   */
  readonly login: 'his' | 'unclear' | 'left' | null;
}

/**
 * Whose data is on this phone. He finds it again after a log-out, and when his login ended otherwise;
 * nobody else does. Data without an owner belongs to the first who logs in.
 */
export const dataOwner = {
  /**
   * Names the owner, and stays the same for as long as the data is his. Null when the phone's login
   * may be somebody else's, or he has logged out: then nothing that waits here for his account's
   * server may be sent.
   */
  async key(): Promise<string | null> {
    const owner = await read();
    return owner && owner.login !== 'unclear' && owner.login !== 'left' ? owner.key : null;
  },

  /** Whether he has logged out by himself. Null where nobody has written it down. */
  async hasLeft(): Promise<boolean | null> {
    const owner = await read();
    return owner?.login ? owner.login === 'left' : null;
  },

  /** Whether all that is here would be erased if this user's session began. */
  async isOtherThan(user: User): Promise<boolean> {
    const owner = await read();
    return owner !== null && compare(owner, user) === 'other';
  },

  /** This user's session begins. */
  async claim(
    user: User,
    repository: Pick<DatabaseRepository, 'eraseForNextOwner'>,
  ): Promise<void> {
    let owner = await read();
    const match = owner && compare(owner, user);
    if (match === 'unclear') return mark('unclear');
    if (match === 'other') {
      await repository.eraseForNextOwner();
      owner = null;
    }
    const key = owner?.key ?? (user.userId || user.userName);
    if (!key) return;
    const userId = user.userId || (owner?.userId ?? null);
    const userName = user.userName || (owner?.userName ?? null);
    await host().preferences.set(OWNER, { key, userId, userName, login: 'his' } satisfies Owner);
  },

  leave: () => mark('left'),

  /** The phone keeps a login of which nobody knows yet whose it is. */
  async doubt(): Promise<void> {
    if (!(await this.hasLeft())) await mark('unclear');
  },
};

/** The server may leave out the id, and older versions kept one text, which may be either. */
function compare(owner: Owner, { userId, userName }: User): 'same' | 'other' | 'unclear' {
  if (userId && owner.userId) return userId === owner.userId ? 'same' : 'other';
  const names = [owner.key, owner.userName];
  if ((userId && names.includes(userId)) || (userName && names.includes(userName))) return 'same';
  return userId ? 'other' : 'unclear';
}

async function read(): Promise<Owner | null> {
  const stored = await host().preferences.get<Owner | string>(OWNER);
  if (typeof stored !== 'string') return stored;
  return { key: stored, userId: null, userName: null, login: null };
}

async function mark(login: Owner['login']): Promise<void> {
  const owner = await read();
  if (owner) await host().preferences.set(OWNER, { ...owner, login } satisfies Owner);
}
