/*
 * Runs the chosen benchmarks one after the other and prints their figures, each marked when it
 * fails or exceeds its limit.
 */
import { readdirSync } from 'node:fs';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { eachOf, type Failure, type Figure } from '../bench/figure';

/**
 * Prints a line for each figure: name, value, unit, limit.
 *
 *     npm run bench               all of them
 *     npm run bench -- library    those of bench/library.bench.ts
 */
interface Bench {
  run(): Promise<(Figure | Failure)[]>;
}

const folder = fileURLToPath(new URL('../bench/', import.meta.url));
const wanted = process.argv.slice(2);
/**
 * The dot ends the name: `library` picks `library.bench.ts` but not `library-size.bench.ts`.
 */
const files = readdirSync(folder)
  .filter((file) => file.endsWith('.bench.ts'))
  .filter((file) => wanted.length === 0 || wanted.some((name) => file.startsWith(`${name}.`)));

for (const file of files) {
  const { run } = (await import(pathToFileURL(folder + file).href)) as Bench;
  const name = file.replace('.bench.ts', '');
  console.log(`\n${name}`);
  for (const figure of await eachOf({ [name]: run })) print(figure);
}
// Ends the process even if a benchmark left something open, with the code that `print` may have
// set.
process.exit(process.exitCode);

function print(figure: Figure | Failure): void {
  if ('failure' in figure) {
    console.log(`! ${figure.name}: failed, ${figure.failure}`);
    process.exitCode = 1;
    return;
  }
  const { name, value, unit, limit } = figure;
  // A figure over its limit is only marked; exit code 1 is kept for benchmarks that failed.
  const mark = value <= limit ? ' ' : '!';
  console.log(
    `${mark} ${name.padEnd(70)} ${value.toFixed(2).padStart(10)} ${unit.padEnd(3)} limit ${limit}`,
  );
}
