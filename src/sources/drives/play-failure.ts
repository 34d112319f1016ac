import { errorText } from '../../base/mask-secrets';
import { SourceError } from '../source-driver';

/** Whatever a drive's play address fails with, the user hears of it. */
export async function withPlayFailure<T>(find: () => Promise<T>): Promise<T> {
  try {
    return await find();
  } catch (error) {
    if (error instanceof SourceError) throw error;
    throw new SourceError('unreachable', `播放失败: ${errorText(error)}`);
  }
}
