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

interface Waiting {
  resolve(answer: string[]): void;
  reject(error: Error): void;
}

function askThread() {
  let thread: Worker | null = null;
  let lastId = 0;
  const waiting = new Map<number, Waiting>();

  function begin(): Worker {
    const begun = new Worker(new URL('./pinyin-thread.ts', import.meta.url), { type: 'module' });
    begun.onmessage = ({ data: { id, answer } }) => {
      waiting.get(id)?.resolve(answer);
      waiting.delete(id);
    };
    // Without its code, or with an error of the dictionary, no answer would ever come.
    begun.onerror = ({ message }) => {
      begun.terminate();
      thread = null;
      for (const { reject } of waiting.values()) reject(new Error(`pinyin: ${message}`));
      waiting.clear();
    };
    return begun;
  }

  return (ask: Ask, texts: readonly string[]) => {
    thread ??= begin();
    const question: Question = { id: ++lastId, ask, texts };
    thread.postMessage(question);
    return new Promise<string[]>((resolve, reject) => {
      waiting.set(question.id, { resolve, reject });
    });
  };
}
