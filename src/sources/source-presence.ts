import { answerOf } from '../base/http/http-client';
import { inTime } from '../base/in-time';
import { ZelDeviceError } from './shares/zel-device-utils';
import { type SourceDriver, SourceError } from './source-driver';

type Source = Pick<SourceDriver, 'list' | 'isConnected'>;

/** So long a source may take to show that it is there, in milliseconds. */
const LIMIT = 5000;
/** For so long a source that was away counts as such without a new question. */
const LASTING = 10_000;

/** When sources were found to be away, by connection; of `performance.now()`. */
const foundAway = new WeakMap<Source, Map<string, number>>();

/**
 * Nobody has answered, or nobody wants to: then the next question may fare no better, and `isThere`
 * tells. A source that refuses one file, or does not have it, is there.
 */
export function isUnanswered(error: unknown): boolean {
  if (error instanceof SourceError) {
    return ['busy', 'unreachable', 'signedOut'].includes(error.kind);
  }
  if (error instanceof ZelDeviceError) return !['missing', 'refused'].includes(error.code ?? '');
  return (answerOf(error)?.status ?? 500) >= 500;
}

/** Whether a source lets us in and shows what it has. Asked once, and not waited for; never fails. */
export async function isThere(source: Source, connectionId: string): Promise<boolean> {
  const question = new AbortController();
  const answer = await inTime(ask(source, connectionId, question.signal), LIMIT, false);
  question.abort();
  const known = foundAway.get(source) ?? new Map<string, number>();
  foundAway.set(source, known);
  if (answer) known.delete(connectionId);
  else known.set(connectionId, performance.now());
  return answer;
}

/**
 * For work that can wait, of which much may be due at one source: only one that was away is asked
 * whether it is back, and without `asksAtOnce` not before a while has passed.
 */
export async function isStillAway(
  source: Source,
  connectionId: string,
  { asksAtOnce = false } = {},
): Promise<boolean> {
  const since = foundAway.get(source)?.get(connectionId);
  if (since === undefined) return false;
  if (!asksAtOnce && performance.now() - since < LASTING) return true;
  return !(await isThere(source, connectionId));
}

async function ask(source: Source, connectionId: string, signal: AbortSignal): Promise<boolean> {
  if (source.isConnected) return source.isConnected(connectionId);
  const request = { purpose: 'browse', sort: null, mark: null, signal } as const;
  return source.list({ connectionId, thirdPartId: null }, request).then(
    () => true,
    () => false,
  );
}
