/*
 * Turns Chinese texts into Latin letters with `pinyin-pro`, behind one function that takes a
 * question as plain data, so that it can be posted to a thread.
 */
import { pinyin } from 'pinyin-pro';

const firstLetters = { multiple: true, pattern: 'first', toneType: 'none', type: 'array' } as const;

const dictionary = {
  spell: (texts: readonly string[]) =>
    texts.map((text) => pinyin(text, { toneType: 'none', type: 'array', v: true }).join('')),

  // Readings are joined without a separator, so a character with two gives two letters.
  findInitials: (characters: readonly string[]) =>
    characters.map((character) => pinyin(character, firstLetters).join('').toLowerCase()),
};

export interface Question {
  readonly about: keyof typeof dictionary;
  readonly texts: readonly string[];
}

export const answerFrom = ({ about, texts }: Question): string[] => dictionary[about](texts);
