import { errorText } from '../../base/mask-secrets';
import { SourceError } from '../source-driver';

/** What the user hears of a film without an address: the source's own word, or that it gave none. */
export function asPlayFailure(error: unknown): SourceError {
  const kind = error instanceof SourceError ? error.kind : 'unreachable';
  const hasAnswered = kind !== 'unreachable' && kind !== 'busy';
  if (hasAnswered) return error as SourceError;
  return new SourceError(kind, `播放失败: ${errorText(error)}`);
}

/** Whatever a drive's play address fails with, the user hears of it. */
export async function withPlayFailure<T>(find: () => Promise<T>): Promise<T> {
  try {
    return await find();
  } catch (error) {
    throw asPlayFailure(error);
  }
}
