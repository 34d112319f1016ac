/*
 * Runs the commands of one table in order, as child processes in the project root that share this
 * terminal, and prints how long each one took. Chromium's path has to be in the environment before
 * the loop, because the children inherit it.
 */
import { spawnSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { ensureChromium } from './browser';

/** Every check of the project, the cheapest first; the first that fails ends the run. */
const checks: [name: string, command: string, ...args: string[]][] = [
  ['Style and circles', 'biome', 'check', '--error-on-warnings'],
  ['Types', 'tsc', '--noEmit'],
  ['Units', 'vitest', 'run', '--silent=passed-only'],
  ['Build and journeys', 'vitest', 'run', '--config', 'vitest.journeys.config.ts'],
];

const root = fileURLToPath(new URL('..', import.meta.url));
process.env.CHROMIUM = ensureChromium();

for (const [name, command, ...args] of checks) {
  console.log(`\n── ${name}`);
  const began = Date.now();
  const { status } = spawnSync('npx', ['--no-install', command, ...args], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  // The status is null when a signal ended the command or it could not be started; the run then
  // ends with 1.
  if (status !== 0) {
    console.error(`\n${name}: failed`);
    process.exit(status ?? 1);
  }
  console.log(`${name}: ${((Date.now() - began) / 1000).toFixed(1)} s`);
}
