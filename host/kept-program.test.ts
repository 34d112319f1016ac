/*
 * Proves that a program started by `startKept` ends with its owner, together with a helper that
 * left its session, and that its folder goes too. A separate Node process is the owner; it pipes
 * the server's stderr to its own stdout, so the test learns both process ids before it sends the
 * signal. A second test covers a program that does not exist.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startKept } from './kept-program';

/** A server that has started a helper apart from itself, and says the numbers of both. */
function serverIn(place: string): string {
  mkdirSync(join(place, 'run'));
  const script = join(place, 'server.sh');
  // `exec` keeps the process id, so the number in the file is that of the running `sleep`.
  const helper = `echo $$ > ${place}/run/helper.pid; exec sleep 600`;
  writeFileSync(
    script,
    `setsid sh -c '${helper}' &
     until [ -s ${place}/run/helper.pid ]; do sleep 0.01; done
     echo $$ $(cat ${place}/run/helper.pid) >&2
     exec sleep 600`,
  );
  return script;
}

const isThere = (id: number) => {
  try {
    // Signal 0 reaches nobody: the call returns true for a process that exists and throws for one
    // that does not.
    return process.kill(id, 0);
  } catch {
    return false;
  }
};

// SIGKILL cannot be caught, so the owner gets no chance to clean up.
test.each(['SIGINT', 'SIGKILL'] as const)(
  'programs end with whoever has started them, also by %s, and so do their helpers',
  async (signal) => {
    const place = mkdtempSync(join(tmpdir(), 'kept-'));
    const file = JSON.stringify(new URL('./kept-program.ts', import.meta.url).href);
    const args = JSON.stringify([serverIn(place)]);
    const script = `
      import { startKept } from ${file};
      const { process: kept } = startKept('sh', ${args}, { place: '${place}', stderr: 'pipe' });
      kept.stderr.pipe(process.stdout);`;
    const owner = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', script]);
    const [said] = await once(owner.stdout, 'data');
    const ids = String(said).split(' ').map(Number);
    expect(ids.map(isThere)).toEqual([true, true]);
    owner.kill(signal);
    // `kill` only sends the signal; the ends follow some time later.
    await expect
      .poll(() => [...ids.map(isThere), existsSync(place)])
      .toEqual([false, false, false]);
  },
);

test('a program that is not there says so', async () => {
  expect(await startKept('no-such-program', []).ended).toBe(127);
});
