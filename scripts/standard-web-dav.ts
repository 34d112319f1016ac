import { spawn } from 'node:child_process';
import { findProgram, installPackages } from './debian';

interface StandardWebDav {
  port: string;
  close(): void;
}

/** A real WebDAV server over a folder, on any free port. */
export async function startStandardWebDav(
  folder: string,
  { username, password }: { username: string; password: string },
): Promise<StandardWebDav> {
  if (!findProgram('rclone')) installPackages('rclone');
  const program = spawn('rclone', ['serve', 'webdav', '--addr', '127.0.0.1:0', folder], {
    // A login among the arguments could be read by everybody on this computer.
    env: { ...process.env, RCLONE_USER: username, RCLONE_PASS: password },
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  const failed = new Promise<never>((_, reject) => program.once('error', reject));
  const close = () => void program.kill();
  let said = '';
  const started = new Promise<string>((resolve, reject) => {
    program.stderr.on('data', (piece) => {
      said += piece;
      const port = /started on \[?http:\/\/127\.0\.0\.1:(\d+)/.exec(said)?.[1];
      if (port) resolve(port);
    });
    program.once('exit', () => reject(new Error(`No WebDAV server: ${said}`)));
  });
  return { port: await Promise.race([started, failed]), close };
}
