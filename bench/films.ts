import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Films in folders of these sizes. Their names have nothing in common, so none is a series. */
export function filmNames(folderSizes: readonly number[]): string[] {
  let count = 0;
  return folderSizes.flatMap((size, folder) =>
    Array.from({ length: size }, () => {
      const number = count++;
      return `Films ${word(folder)}/${word(number * 7919)} ${word(number)}.mkv`;
    }),
  );
}

/** The same as empty files. */
export function makeFilms(storage: string, folderSizes: readonly number[]): void {
  for (const name of filmNames(folderSizes)) {
    mkdirSync(dirname(join(storage, name)), { recursive: true });
    writeFileSync(join(storage, name), '');
  }
}

function word(number: number): string {
  let letters = '';
  for (let rest = number + 26 ** 3; rest > 0; rest = Math.floor(rest / 26)) {
    letters += String.fromCharCode(97 + (rest % 26));
  }
  return letters;
}
