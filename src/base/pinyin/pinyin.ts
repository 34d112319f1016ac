import type { dictionary } from './dictionary';

type Ask = keyof typeof dictionary;

export interface Question {
  readonly id: number;
  readonly ask: Ask;
  readonly texts: readonly string[];
}

const PIECE = 500;

/**
 * The dictionary is large and slow: it has a thread of its own, so that the page never waits for it.
 * (Tests have no such threads and ask it directly.)
 */
const ask: (ask: Ask, texts: readonly string[]) => Promise<string[]> =
  typeof Worker === 'function' ? askThread() : askHere;

/** How each text is spoken, without tones: "长夜" is "changye". */
export async function spell(texts: readonly string[]): Promise<string[]> {
  const spelled: string[] = [];
  // In pieces: a search must not wait until a whole library has been spelled.
  for (let start = 0; start < texts.length; start += PIECE) {
    spelled.push(...(await ask('spell', texts.slice(start, start + PIECE))));
  }
  return spelled;
}

/** The first letters of all readings of each character: 重 is "zc". "" where it has none. */
export const findInitials = (characters: readonly string[]) => ask('findInitials', characters);

async function askHere(ask: Ask, texts: readonly string[]): Promise<string[]> {
  const { dictionary } = await import('./dictionary');
  return dictionary[ask](texts);
}

function askThread() {
  let thread: Worker | undefined;
  let lastId = 0;
  const waiting = new Map<number, (answer: string[]) => void>();
  return (ask: Ask, texts: readonly string[]) => {
    if (!thread) {
      thread = new Worker(new URL('./pinyin-thread.ts', import.meta.url), { type: 'module' });
      thread.onmessage = ({ data: { id, answer } }) => {
        waiting.get(id)?.(answer);
        waiting.delete(id);
      };
    }
    const question: Question = { id: ++lastId, ask, texts };
    thread.postMessage(question);
    return new Promise<string[]>((resolve) => waiting.set(question.id, resolve));
  };
}
