import type { Answer } from '../base/http/operation';
import { type BaseResponseInfo, checkSuccess } from './envelope';

export const PAGE_SIZE = 100;

export interface PageNumber {
  readonly page: number;
  readonly pageSize: number;
}

interface PageAnswer<T> extends BaseResponseInfo {
  readonly data: readonly T[] | null;
  readonly total: number | null;
}

/**
 * A list at the backend, page after page. Rows count whatever the code. Fails when a page does: an
 * answer that says nothing of a success must never look like an empty list.
 */
export async function* backendPages<T>(
  ask: (page: PageNumber) => Promise<Answer<PageAnswer<T>>>,
): AsyncGenerator<readonly T[], void> {
  for (let page = 1; ; page++) {
    const { data: answer } = await ask({ page, pageSize: PAGE_SIZE });
    if (!answer.data?.length) return checkSuccess(answer, `code: ${answer.code}`);
    yield answer.data;
    if (answer.total === null) throw new Error('The answer does not say how much there is');
    if (page * PAGE_SIZE >= answer.total) return;
  }
}
