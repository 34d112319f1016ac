import type { RepositoryContext } from '../database-context';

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
  return {
    /** The copy holds a login: a later try reads it anew from its own table. */
    shareAccount: (copy: AccountCopy): void => {
      const { type, appUserId: account, accountName: name = null } = copy;
      outbox.put('account', accountName(type, account), { type, account, name }, copy);
    },

    /** The same for a login that only the owner of the data may get: it waits until he is logged in. */
    shareAccountLater: (type: string, account: string) =>
      outbox.putAside('account', accountName(type, account), { type, account, name: null }),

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
