import { dictionary } from './dictionary';
import type { Question } from './pinyin';

self.onmessage = ({ data: { id, ask, texts } }: MessageEvent<Question>) => {
  self.postMessage({ id, answer: dictionary[ask](texts) });
};
