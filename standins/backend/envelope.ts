import { Reply } from '../frame/reply';

/** An answer as both backends wrap it. */
export function success(data?: unknown, more: object = {}): object {
  return {
    code: 200,
    success: true,
    msg: '操作成功',
    ...(data === undefined ? {} : { data }),
    ...more,
  };
}

/** An ordinary refusal: the HTTP status stays 200, the code says what is wrong. */
export function refusal(msg: string, code = 400): object {
  return { code, success: false, msg, data: null };
}

/** Throw this to refuse a request with an HTTP status of its own. */
export function refused(status: number, msg: string): Reply {
  return Reply.json(refusal(msg, status), status);
}
