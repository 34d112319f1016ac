import { readdirSync } from 'node:fs';
import { fileURLToPath, pathToFileURL } from 'node:url';
import type { Figure } from '../bench/figure';

/**
 * Prints a line for each figure: name, value, unit, limit.
 *
 *     npm run bench               all of them
 *     npm run bench -- library    those of bench/library.bench.ts
 */
const folder = fileURLToPath(new URL('../bench/', import.meta.url));
const wanted = process.argv.slice(2);
const files = readdirSync(folder)
  .filter((file) => file.endsWith('.bench.ts'))
  .filter((file) => wanted.length === 0 || wanted.some((name) => file.startsWith(`${name}.`)));

for (const file of files) {
  const { run } = (await import(pathToFileURL(folder + file).href)) as { run(): Promise<Figure[]> };
  console.log(`\n${file.replace('.bench.ts', '')}`);
  for (const figure of await run()) print(figure);
}
process.exit(0);

function print({ name, value, unit, limit }: Figure): void {
  const mark = value <= limit ? ' ' : '!';
  console.log(
    `${mark} ${name.padEnd(70)} ${value.toFixed(2).padStart(10)} ${unit.padEnd(3)} limit ${limit}`,
  );
}
