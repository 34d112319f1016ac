import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Empty files in folders of these sizes. Their names have nothing in common, so none is a series. */
export function makeFilms(storage: string, folderSizes: readonly number[]): void {
  let count = 0;
  for (const [folder, size] of folderSizes.entries()) {
    const path = join(storage, `Films ${word(folder)}`);
    mkdirSync(path, { recursive: true });
    for (let i = 0; i < size; i++, count++) {
      writeFileSync(join(path, `${word(count * 7919)} ${word(count)}.mkv`), '');
    }
  }
}

function word(number: number): string {
  let letters = '';
  for (let rest = number + 26 ** 3; rest > 0; rest = Math.floor(rest / 26)) {
    letters += String.fromCharCode(97 + (rest % 26));
  }
  return letters;
}
