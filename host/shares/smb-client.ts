import { randomBytes } from 'node:crypto';
import type { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import type { ServerPlace } from '../../src/base/server-place';
import { HostError } from '../../src/host/host';
import { type KeptProgram, NO_PROGRAM, startKept } from '../kept-program';
import { limited, requestOutside } from '../outside';
import type { SmbLogin } from './share-address';

const PATIENCE = 30_000;
const CLOSED = /\bEOF\b|broken pipe|connection reset|closed network connection/i;
const MOST_TRIES = 8;

const noAnswer = () => new HostError('timeout', '服务器没有及时回答');

interface Running {
  readonly program: KeptProgram;
  readonly address: string;
  readonly authorization: string;
}

/**
 * rclone speaks SMB for us. It runs beside the host and is asked over HTTP, with a password of its
 * own: names and logins travel as JSON and never stand in a command, a file or its arguments.
 */
export class SmbClient {
  #running: Promise<Running> | null = null;
  readonly #remotes = new Map<string, Promise<string>>();

  /** `patience`: so long a server may take to answer, in milliseconds. */
  constructor(private readonly patience = PATIENCE) {}

  /** The name under which rclone knows a server with this login. */
  remote(place: ServerPlace, login: SmbLogin): Promise<string> {
    const key = JSON.stringify([place, login]);
    const known = this.#remotes.get(key) ?? this.#connect(place, login);
    this.#remotes.set(key, known);
    known.catch(() => this.#remotes.delete(key));
    return known;
  }

  async #connect({ host, port }: ServerPlace, login: SmbLogin): Promise<string> {
    const name = `server${randomBytes(8).toString('hex')}`;
    const parameters = {
      host: host.includes(':') ? `[${host}]` : host,
      port: String(port ?? 445),
      // Servers let in whom they do not ask for a password under this name.
      user: login.username || 'guest',
      pass: login.password,
      domain: login.domain || 'WORKGROUP',
      // Names stay as they are on the server, also those with signs that look like forbidden ones.
      encoding: 'None',
    };
    const opt = { obscure: true, nonInteractive: true };
    await this.call('config/create', { name, type: 'smb', parameters, opt });
    return `${name}:`;
  }

  /** rclone keeps its connections, and finds out one by one that a server has closed them. */
  async call(command: string, args: object): Promise<Record<string, unknown>> {
    let answer = await this.#ask(command, args);
    for (let tries = 1; CLOSED.test(answer.error) && tries < MOST_TRIES; tries++) {
      answer = await this.#ask(command, args);
    }
    if (answer.status !== 200) throw problemOf(answer.error);
    return answer.result;
  }

  async #ask(command: string, args: object) {
    const { address, authorization } = await this.#start();
    const answer = await requestOutside({
      method: 'POST',
      url: `${address}/${command}`,
      headers: { authorization, 'content-type': 'application/json' },
      body: Buffer.from(JSON.stringify(args)),
      timeout: this.patience,
    }).catch((error) => {
      // The user knows nothing of a program between him and the server.
      if (error instanceof HostError && error.code === 'timeout') throw noAnswer();
      throw error;
    });
    const result = JSON.parse(String(await buffer(limited(answer.body))));
    return { status: answer.status, result, error: String(result.error ?? '') };
  }

  async read(remote: string, path: string, range: string): Promise<Readable> {
    const { address, authorization } = await this.#start();
    const answer = await requestOutside({
      method: 'GET',
      url: `${address}/${encodeURIComponent(`[${remote}]`)}${path.split('/').map(encodeURIComponent).join('/')}`,
      headers: { authorization, range, 'accept-encoding': 'identity' },
      timeout: this.patience,
      pausesAllowed: true,
    });
    if (answer.status === 206) return answer.body;
    answer.body.destroy();
    throw new HostError('unreachable', `服务器回答 ${answer.status}`);
  }

  async close(): Promise<void> {
    const running = await this.#running?.catch(() => null);
    this.#running = null;
    running?.program.end();
  }

  #start(): Promise<Running> {
    if (this.#running) return this.#running;
    const running = startProgram(() => {
      // With the program it has forgotten all that it was told.
      if (this.#running === running) this.#running = null;
      this.#remotes.clear();
    });
    this.#running = running;
    return running;
  }
}

function startProgram(onEnd: () => void): Promise<Running> {
  const [user, password] = [randomBytes(16).toString('hex'), randomBytes(16).toString('hex')];
  const args = ['rcd', '--rc-serve', '--rc-addr', '127.0.0.1:0', '--config', ''];
  // It knows the logins of shares, so it must not outlive us.
  const program = startKept('rclone', args, {
    stderr: 'pipe',
    env: {
      PATH: process.env.PATH,
      HOME: process.env.HOME,
      RCLONE_RC_USER: user,
      RCLONE_RC_PASS: password,
      // A wrong password that is tried again and again locks the user out.
      RCLONE_LOW_LEVEL_RETRIES: '1',
      RCLONE_CONTIMEOUT: '10s',
    },
  });
  return new Promise((resolve, reject) => {
    void program.ended.then((code) => {
      onEnd();
      reject(
        code === NO_PROGRAM
          ? new HostError('uninstalled', '请先在这台电脑上安装 rclone')
          : new HostError('unreachable', 'rclone 没有启动'),
      );
    });
    let said = '';
    // Read to the end: a full pipe would stop the program.
    program.process.stderr?.on('data', (text) => {
      if (said.length > 10_000) return;
      said += text;
      const address = /http:\/\/127\.0\.0\.1:\d+(?=\/)/.exec(said)?.[0];
      const code = Buffer.from(`${user}:${password}`).toString('base64');
      if (address) resolve({ program, address, authorization: `Basic ${code}` });
    });
  });
}

/** The program only has texts for what went wrong, its own ones and those of servers. */
const problems: [sign: RegExp, code: string, text: string][] = [
  [/no such host|dial tcp|i\/o timeout|connection re/i, 'unreachable', '无法连接服务器'],
  [/logon|password|account/i, 'refused', '用户名或密码不正确'],
  [/permission denied|access.denied/i, 'refused', '没有访问权限'],
  [/not found|cannot be found|not exist/i, 'missing', '文件或文件夹不存在'],
];

function problemOf(error: string): HostError {
  const [, code, text] = problems.find(([sign]) => sign.test(error)) ?? [];
  return new HostError(code ?? 'unreachable', text ?? '服务器没有正确回答');
}
