import { startKept } from '../host/kept-program';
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
  const program = startKept('rclone', ['serve', 'webdav', '--addr', '127.0.0.1:0', folder], {
    // A login among the arguments could be read by everybody on this computer.
    env: { ...process.env, RCLONE_USER: username, RCLONE_PASS: password },
    stderr: 'pipe',
  });
  let said = '';
  const port = await new Promise<string>((resolve, reject) => {
    program.process.stderr?.on('data', (piece) => {
      said += piece;
      const port = /started on \[?http:\/\/127\.0\.0\.1:(\d+)/.exec(said)?.[1];
      if (port) resolve(port);
    });
    void program.ended.then(() => reject(new Error(`No WebDAV server: ${said}`)));
  });
  return { port, close: () => program.end() };
}
