import { PAGE_SIZE, type PageNumber } from '../backend/backend-pages';
import { isSuccess } from '../backend/envelope';
import type { UserOperateLog } from '../backend/scan-results';
import type { Answer } from '../base/http/operation';
import { OwnRemovals, type OwnRemovalsOfLog } from '../database/user/own-removals';

/** What the user's devices have removed, as the backend lists it for all of them. */
interface RemovalLog {
  /** Tells this phone's own removals apart (see `OwnRemovals`). */
  readonly name: string;
  /** Further pages wait for the next start. */
  readonly readsFirstPageOnly?: boolean;
  /** How far this phone has followed it; null: never. */
  readVersion(): Promise<number | null>;
  keepVersion(version: number): Promise<void>;
  ask(
    page: PageNumber & { readonly version: number },
  ): Promise<Answer<{ code: number; data: UserOperateLog[] | null }>>;
  /** Does the same here. What it fails with ends the reading. */
  apply(entry: UserOperateLog, own: OwnRemovalsOfLog): Promise<void>;
  /** After the entries of each page, also when one has failed. */
  endPage?(entries: readonly UserOperateLog[]): Promise<void>;
}

/**
 * Does here what other devices did. The version that is kept never goes down, and never passes an
 * entry that was not applied. Answers whether nothing is left to do.
 */
export async function followRemovals(log: RemovalLog, signal: AbortSignal): Promise<boolean> {
  const own = await OwnRemovals.of(log.name);
  const start = (await log.readVersion()) ?? 0;
  for (let page = 1; ; page++) {
    const { data: answer } = await log.ask({ page, pageSize: PAGE_SIZE, version: start });
    if (!answer.data?.length && !isSuccess({ code: answer.code, success: null })) return false;
    const entries = [...(answer.data ?? [])].sort((a, b) => a.version - b.version);
    await applyPage(log, entries, own, signal);
    if (entries.length < PAGE_SIZE) break;
    if (log.readsFirstPageOnly) return false;
  }
  await own.finish();
  return true;
}

async function applyPage(
  log: RemovalLog,
  entries: readonly UserOperateLog[],
  own: OwnRemovalsOfLog,
  signal: AbortSignal,
): Promise<void> {
  let applied = 0;
  try {
    for (const entry of entries) {
      signal.throwIfAborted();
      await log.apply(entry, own);
      applied++;
    }
  } finally {
    // After a log-out these versions would belong to nobody, or to the next user.
    if (!signal.aborted && applied > 0) {
      await log.endPage?.(entries.slice(0, applied));
      const version = entries[applied - 1]!.version;
      if (version > ((await log.readVersion()) ?? 0)) await log.keepVersion(version);
      await own.settle();
    }
  }
}
