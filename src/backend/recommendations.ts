import type { Operations } from '../base/http/operation';
import { from, list, type RecordOf, record, text } from '../base/json-readers';
import { strictEnvelope } from './envelope';

const recommendItem = record({
  name: text,
  /** The banner's picture. */
  recommendUrl: text,
  /** "h5" opens the web page at `actionValue`. */
  actionType: text,
  actionValue: text,
  endtime: from(['endtime', 'endTime'], text),
});
export type RecommendItem = RecordOf<typeof recommendItem>;

/** One place of the app that shows recommendations, e.g. "phoneFileLibrary". */
const recommendEntity = record({ position: text, items: list(recommendItem) });
export type RecommendEntity = RecordOf<typeof recommendEntity>;

export const recommendationOperations = {
  getRecommendList: {
    method: 'GET',
    path: '/mediaplay/recommend/list',
    query: ['deviceType'],
    answer: record({ ...strictEnvelope, data: list(recommendEntity) }),
  },
} as const satisfies Operations;
