import { askThread } from '../own-thread';
import type { Question } from './dictionary';

const PIECE = 500;

/**
 * The dictionary is large and slow: it has a thread of its own. (Tests have no such threads and ask
 * it directly.)
 */
const ask: (question: Question) => Promise<string[]> =
  typeof Worker === 'function'
    ? askThread(
        () => new Worker(new URL('./pinyin-thread.ts', import.meta.url), { type: 'module' }),
      )
    : async (question) => (await import('./dictionary')).answerFrom(question);

/** How each text is spoken, without tones: "长夜" is "changye". */
export async function spell(texts: readonly string[]): Promise<string[]> {
  const spelled: string[] = [];
  // In pieces: a search must not wait until a whole library has been spelled.
  for (let start = 0; start < texts.length; start += PIECE) {
    spelled.push(...(await ask({ about: 'spell', texts: texts.slice(start, start + PIECE) })));
  }
  return spelled;
}

/** The first letters of all readings of each character: 重 is "zc". "" where it has none. */
export const findInitials = (texts: readonly string[]) => ask({ about: 'findInitials', texts });
