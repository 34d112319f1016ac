import { isAxiosError } from 'axios';
import { answerOf, type HttpAnswer, isCancelled } from '../../base/http/http-client';
import { errorText } from '../../base/mask-secrets';
import { SourceError } from '../source-driver';

export const TEXTS = { signedOut: '用户名或密码错误', missing: '文件或目录不存在' };
const KINDS: Record<number, keyof typeof TEXTS> = {
  401: 'signedOut',
  404: 'missing',
  410: 'missing',
};

/** What a failed request means. */
export function toWebDavFailure(error: unknown): unknown {
  if (error instanceof SourceError || isCancelled(error)) return error;
  const answer = answerOf(error);
  if (isAxiosError(error) && !answer) return new SourceError('unreachable', errorText(error));
  const kind = KINDS[answer?.status ?? 0];
  if (!kind) return new SourceError('refused', errorText(error));
  return new SourceError(kind, wantsDigest(answer) ? NO_DIGEST : TEXTS[kind]);
}

const NO_DIGEST = '该服务器只接受摘要认证（Digest），暂不支持';

/** The password may be right, but would have to be sent in a way that is not ours. */
function wantsDigest(answer: HttpAnswer | undefined): boolean {
  const ways = String(answer?.headers['www-authenticate'] ?? '');
  return /\bdigest\b/i.test(ways) && !/\bbasic\b/i.test(ways);
}

/** Nobody answered, or nobody wants to know any more: other questions would fare no better. */
export function isWithoutAnswer(error: unknown): boolean {
  const failure = toWebDavFailure(error);
  return !(failure instanceof SourceError) || failure.kind === 'unreachable';
}
