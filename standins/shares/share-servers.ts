import { spawnSync } from 'node:child_process';
import { mkdir, writeFile } from 'node:fs/promises';
import { userInfo } from 'node:os';
import { join } from 'node:path';
import { findProgram, installPackages } from '../../scripts/debian';
import { type ServerProgram, startProgram } from './server-program';

interface ShareOptions {
  /** What is shared. */
  readonly folder: string;
  /** Its name on the network. */
  readonly share: string;
  readonly port?: number;
}
interface NfsOptions extends ShareOptions {
  /** Folders in `folder`: each is shared by itself, below `share`. Without them the whole folder is. */
  readonly exports?: readonly string[];
}
interface SmbOptions extends ShareOptions {
  readonly username: string;
  readonly password: string;
}

/** What the tests of shares need; installed where this is Debian and we may. */
export function installShareServers(): void {
  const needed = [
    ['smbd', 'samba'],
    ['ganesha.nfsd', 'nfs-ganesha', 'nfs-ganesha-vfs'],
    ['rclone', 'rclone'],
  ] as const;
  const missing = needed.filter(([program]) => !findProgram(program));
  if (missing.length > 0) installPackages(...missing.flatMap(([, ...packages]) => packages));
}

/** Shares a folder over SMB, for reading and with a login. */
export function startSmbServer(options: SmbOptions): Promise<ServerProgram> {
  const { folder, share, username, password, port: wanted = 0 } = options;
  return startProgram(find('smbd', 'samba'), wanted, async ({ place, port }) => {
    const config = join(place, 'smb.conf');
    const users = join(place, 'users');
    // The user of this computer answers to the name that was asked for.
    const owner = userInfo().username;
    await writeFile(users, `${owner} = "${username}"\n`);
    const own = ['private dir', 'lock directory', 'state directory', 'cache directory'];
    const lines = [
      '[global]',
      `smb ports = ${port}`,
      'interfaces = lo',
      'bind interfaces only = yes',
      ...[...own, 'pid directory', 'ncalrpc dir'].map((name) => `${name} = ${place}/run`),
      `log file = ${place}/log`,
      'load printers = no',
      'disable spoolss = yes',
      `username map = ${users}`,
      `[${share}]`,
      `path = ${folder}`,
    ];
    await mkdir(join(place, 'run'));
    await writeFile(config, lines.join('\n'));
    const input = `${password}\n${password}\n`;
    spawnSync(find('pdbedit', 'samba'), ['-s', config, '-t', '-a', owner], { input });
    return ['--foreground', '--configfile', config];
  });
}

/** Shares a folder over NFS 4, for reading; only root may. */
export function startNfsServer(options: NfsOptions): Promise<ServerProgram> {
  const { folder, share, exports = [''], port: wanted = 0 } = options;
  return startProgram(find('ganesha.nfsd', 'nfs-ganesha'), wanted, async ({ place, port }) => {
    const config = join(place, 'ganesha.conf');
    const only4 = 'Protocols = 4;';
    const lines = [
      `NFS_CORE_PARAM { NFS_Port = ${port}; Bind_addr = 127.0.0.1; ${only4}`,
      '  Enable_NLM = false; Enable_RQUOTA = false; Enable_UDP = false; }',
      `NFSv4 { Graceless = true; RecoveryBackend = fs; RecoveryRoot = "${place}"; }`,
      ...exports.flatMap((name, index) => [
        `EXPORT { Export_Id = ${index + 1}; Path = "${join(folder, name)}"; ${only4}`,
        `  Pseudo = "${join('/', share, name)}"; Access_Type = RO; Squash = None;`,
        '  SecType = sys; FSAL { Name = VFS; } }',
      ]),
    ];
    await writeFile(config, lines.join('\n'));
    return ['-F', '-f', config, '-L', join(place, 'log'), '-p', join(place, 'ganesha')];
  });
}

function find(program: string, packageName: string): string {
  const found = findProgram(program);
  if (!found) throw new Error(`Please install ${packageName}.`);
  return found;
}
