import { flag, integer, nothing, record, required, text } from '../base/json-readers';
import { shortened } from '../base/shortened';

/** What nearly every answer of the backend carries. Each caller decides which code is success. */
export interface BaseResponseInfo {
  code: number | null;
  msg: string | null;
  success: boolean | null;
}

/** Envelope keys that may all be missing: `record({ ...looseEnvelope, data: … })`. */
export const looseEnvelope = { code: integer, msg: text, success: flag };

/** An answer without code or message cannot be read; its success flag is not looked at. */
export const strictEnvelope = { code: required(integer), msg: required(text), success: nothing };

export const baseResponseInfo = record(looseEnvelope);

/** What the pages of the library and of the user take for a success. */
export function isSuccess({ success, code }: Pick<BaseResponseInfo, 'success' | 'code'>): boolean {
  return success === true || code === 200;
}

/** The server has answered no, and perhaps why: its words are meant for the user. */
export class Refusal extends Error {}

/** Fails with the server's own reason, or with this text where it gives none. */
export function checkSuccess(answer: BaseResponseInfo, text: string): void {
  if (!isSuccess(answer)) throw new Refusal(shortened(answer.msg || text));
}

/** The same for a change, which some servers answer without a code, or with that of their lookups. */
export function checkTaken(answer: BaseResponseInfo): void {
  const { success, code, msg } = answer;
  if (isSuccess(answer) || (success !== false && (code === null || code === 0))) return;
  throw new Error(msg || '服务器拒绝了请求');
}

/** For log lines. */
export function responseText({ code, msg, success }: BaseResponseInfo): string {
  return `success: ${success}, code: ${code} and msg: ${msg}`;
}
