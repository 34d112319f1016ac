import { findProgram } from '../../scripts/debian';
import type { ServerProgram } from './server-program';
import { startNfsServer, startSmbServer } from './share-servers';

const share = '影视';
const login = { username: 'films', password: 'films' };

/** Shares a folder, so that there is something to try, as far as this computer has the programs. */
export async function offerShares(
  folder: string,
  firstPort: number,
  say: (line: string) => void,
): Promise<ServerProgram[]> {
  const { username, password } = login;
  const offers: [program: string, start: () => Promise<ServerProgram>, text: string][] = [
    [
      'smbd',
      () => startSmbServer({ folder, share, ...login, port: firstPort }),
      `SMB share to try, user name ${username}, password ${password}`,
    ],
    [
      'ganesha.nfsd',
      () => startNfsServer({ folder, share, port: firstPort && firstPort + 1 }),
      'NFS share to try',
    ],
  ];
  const started: ServerProgram[] = [];
  for (const [program, start, text] of offers) {
    // Not everybody may start it.
    const server = findProgram(program) && (await start().catch(() => null));
    if (!server) continue;
    started.push(server);
    say(`  ${server.address}  ${text}`);
  }
  return started;
}
