import { spawn } from 'node:child_process';
import { onTestFinished } from 'vitest';
import { findProgram, installPackages } from '../scripts/debian';
import { makeFileListServer } from '../standins/file-list/file-list-server';

export const login = { username: 'anna@home', password: 'pa:ss #1%;密' };

/** Serves a folder until the test ends; answers the port. */
type StartServer = (folder: string) => Promise<string>;

export const webDavServers: [name: string, start: StartServer][] = [
  ['with a file list of its own', startFileList],
  ['that speaks standard WebDAV', startStandard],
];

async function startFileList(folder: string): Promise<string> {
  const server = makeFileListServer({ ...login, folder });
  onTestFinished(() => server.close());
  return new URL(await server.listen()).port;
}

async function startStandard(folder: string): Promise<string> {
  if (!findProgram('rclone')) installPackages('rclone');
  const program = spawn('rclone', ['serve', 'webdav', '--addr', '127.0.0.1:0', folder], {
    // A login among the arguments could be read by everybody on this computer.
    env: { ...process.env, RCLONE_USER: login.username, RCLONE_PASS: login.password },
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  onTestFinished(() => void program.kill());
  let said = '';
  for await (const piece of program.stderr) {
    said += piece;
    const port = /started on \[?http:\/\/127\.0\.0\.1:(\d+)/.exec(said)?.[1];
    if (port) return port;
  }
  throw new Error(`No WebDAV server: ${said}`);
}
