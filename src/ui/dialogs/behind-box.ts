import { showLoadingBox } from './loading-box';

/**
 * Boxes that cover the page while something is awaited; without a text they only turn. There are two
 * kinds, and both go with the end of the work, however it ends:
 *
 *     const rows = await behindBox('正在删除...', () => removeAll());
 *     const file = await askBehindBox(null, (signal) => source.find(id, { signal }));
 *     if (!file) return; // the user has left
 *
 * `behindBox` is for a change, such as a login or a removal: nobody can leave it half done.
 */
export async function behindBox<T>(text: string | null, change: () => Promise<T>): Promise<T> {
  const close = showLoadingBox(text);
  try {
    return await change();
  } finally {
    close();
  }
}

/**
 * For a question, such as a list or an address. The back key, a tap, and the end of the page leave it:
 * the answer is then null at once, and the signal, which belongs into every request, calls it off.
 */
export async function askBehindBox<T>(
  text: string | null,
  ask: (signal: AbortSignal) => Promise<T>,
): Promise<T | null> {
  const question = new AbortController();
  const { signal } = question;
  const left = new Promise<null>((resolve) => {
    signal.addEventListener('abort', () => resolve(null));
  });
  const close = showLoadingBox(text, () => question.abort());
  try {
    return await Promise.race([left, ask(signal)]);
  } finally {
    close();
  }
}
