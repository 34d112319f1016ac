import { inBackground } from '../../base/in-background';
import type { RepositoryContext } from '../database-context';
import type { Changes } from '../user/waiting-changes';

/** An account as the logs of removals and the outbox name it. */
export const accountName = (type: string, appUserId: string) => `${type}/${appUserId}`;

/** A source as the backend keeps it. */
export interface AccountCopy {
  readonly accountName?: string | null;
  readonly configInfo: string;
  readonly type: string;
  readonly appUserId: string;
}

/** What the backend keeps of the user's sources, for his other devices. */
export function accountOperations({ outbox }: RepositoryContext) {
  /** The user has added this source here, and a list of this time does not know of it. */
  async function isAccountAdded(type: string, account: string, listedAt: number): Promise<boolean> {
    const own = await outbox.latest('account', accountName(type, account), listedAt);
    return own !== null && !own.change.isEdit && !own.change.isRemoved;
  }

  /** An edit that takes the place of a waiting addition is that addition. */
  async function editOf(type: string, account: string, name: string | null) {
    const isEdit = !(await isAccountAdded(type, account, Number.POSITIVE_INFINITY));
    return { type, account, name, isEdit };
  }

  return {
    isAccountAdded,

    /**
     * The copy holds a login: a later try reads it anew from its own table. `isEdit`: the source was on
     * this phone before.
     */
    shareAccount: (copy: AccountCopy, { isEdit = false } = {}): void => {
      const { type, appUserId: account, accountName: name = null } = copy;
      const put = (change: Changes['account']) =>
        outbox.put('account', accountName(type, account), change, copy);
      if (isEdit) inBackground(editOf(type, account, name).then(put));
      else put({ type, account, name });
    },

    /** The same for a renewed login that only the owner of the data may get: it waits until he is back. */
    shareAccountLater: async (type: string, account: string) =>
      outbox.putAside('account', accountName(type, account), await editOf(type, account, null)),

    /** It drops its copy. Until then this phone does not connect it again. */
    unshareAccount: (type: string, appUserId: string) =>
      outbox.put('account', accountName(type, appUserId), {
        ...{ type, account: appUserId, name: null },
        isRemoved: true,
      }),

    /**
     * What the user did to an account that a list of this time does not know of; null: the list is
     * right about it.
     */
    async accountChange(
      type: string,
      appUserId: string | null,
      listedAt: number,
    ): Promise<'shared' | 'removed' | null> {
      const changes = await outbox.since('account', listedAt);
      const own = changes.get(accountName(type, appUserId ?? ''));
      if (!own) return null;
      return own.change.isRemoved ? 'removed' : 'shared';
    },
  };
}
