import { type ChildProcess, type SpawnOptions, type StdioOptions, spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';

/** See there. */
const keeper = fileURLToPath(new URL('keep-program.sh', import.meta.url));

interface KeptOptions extends Pick<SpawnOptions, 'env'> {
  readonly stderr?: 'pipe' | 'ignore';
  /** The program's own folder, which ends with it. */
  readonly place?: string;
}

/** The exit code where there is no such program. */
export const NO_PROGRAM = 127;

export interface KeptProgram {
  readonly process: ChildProcess;
  /** Its exit code, when it has ended and nothing of it is left. */
  readonly ended: Promise<number | null>;
  end(): void;
}

/** Starts a program that ends with us, however we end. */
export function startKept(
  program: string,
  args: readonly string[],
  { stderr = 'ignore', place = '', env }: KeptOptions = {},
): KeptProgram {
  const stdio: StdioOptions = ['pipe', 'ignore', stderr];
  if (process.platform === 'win32') return startAlone(spawn(program, args, { stdio, env }));
  const kept = spawn('sh', [keeper, place, program, ...args], {
    // Ctrl+C is meant for us; the keeper hears of our end.
    detached: true,
    stdio,
    env,
  });
  kept.stdin?.on('error', () => {}); // It has ended by itself.
  return { process: kept, ended: endOf(kept), end: () => kept.stdin?.end() };
}

/** Without a shell nobody outlives us to end it after a kill. */
function startAlone(program: ChildProcess): KeptProgram {
  const end = () => void program.kill();
  process.once('exit', end);
  program.once('exit', () => process.off('exit', end));
  return { process: program, ended: endOf(program), end };
}

function endOf(program: ChildProcess): Promise<number | null> {
  return new Promise((resolve) => {
    program.on('exit', resolve).on('error', () => resolve(NO_PROGRAM));
  });
}
