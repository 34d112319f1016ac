import { RpcConnection } from './rpc-connection';
import { XdrWriter } from './xdr';

const PORT_MAPPER = { number: 100_000, version: 2 };
const GET_PORT = 3;
const MOUNT_SERVICE = { number: 100_005, version: 3 };
const EXPORTS = 5;
const TCP = 6;

/**
 * The paths that a server says it exports. NFS 4 can do without the service that knows them, but most
 * servers have it, for clients of older versions. `port` is that of the program which tells where.
 */
export async function askForExports(host: string, port = 111): Promise<string[]> {
  const { number, version } = MOUNT_SERVICE;
  const service = new XdrWriter().int(number).int(version).int(TCP).int(0).end();
  const mountPort = (await ask(host, port, PORT_MAPPER, GET_PORT, service)).int();
  if (mountPort === 0) return [];
  const answer = await ask(host, mountPort, MOUNT_SERVICE, EXPORTS, Buffer.alloc(0));
  const paths: string[] = [];
  while (answer.int() === 1) {
    paths.push(answer.text());
    while (answer.int() === 1) answer.text(); // who may use it
  }
  return paths;
}

async function ask(
  host: string,
  port: number,
  program: { number: number; version: number },
  procedure: number,
  args: Buffer,
) {
  const connection = new RpcConnection(host, port, program);
  try {
    return await connection.call(procedure, args);
  } finally {
    connection.close();
  }
}
