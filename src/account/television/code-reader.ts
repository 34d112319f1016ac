import type { Scope } from '../../base/scope';
import { drawPicture } from '../../ui/pictures/pick-picture';

/** Large enough for a code that fills a small part of a screenshot. */
const PICTURE_SIZE = 1600;

/** Reads what the codes in pictures say, one picture at a time. */
export class CodeReader {
  readonly #worker = new Worker(new URL('./code-worker.ts', import.meta.url), { type: 'module' });
  #reading: Promise<unknown> = Promise.resolve();

  constructor(scope: Scope) {
    scope.add(() => this.#worker.terminate());
  }

  /** Null where there is no code. */
  read(picture: ImageData): Promise<string | null> {
    const answer = this.#reading.then(() => this.#ask(picture));
    this.#reading = answer.catch(() => {});
    return answer;
  }

  async readFile(file: Blob): Promise<string | null> {
    const canvas = await drawPicture(file, PICTURE_SIZE, PICTURE_SIZE);
    return this.read(canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height));
  }

  #ask(picture: ImageData): Promise<string | null> {
    return new Promise((resolve, reject) => {
      this.#worker.onmessage = ({ data }) => resolve(data || null);
      this.#worker.onerror = () => reject(new Error('无法识别二维码'));
      this.#worker.postMessage(picture);
    });
  }
}
