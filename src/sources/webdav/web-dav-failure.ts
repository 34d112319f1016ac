import { isAxiosError } from 'axios';
import { answerOf, isCancelled } from '../../base/http/http-client';
import { errorText } from '../../base/mask-secrets';
import { SourceError } from '../source-driver';

const TEXTS = { signedOut: '用户名或密码错误', missing: '文件或目录不存在' };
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
  return kind ? new SourceError(kind, TEXTS[kind]) : new SourceError('refused', errorText(error));
}

/** Nobody answered, or nobody wants to know any more: other questions would fare no better. */
export function isWithoutAnswer(error: unknown): boolean {
  const failure = toWebDavFailure(error);
  return !(failure instanceof SourceError) || failure.kind === 'unreachable';
}
