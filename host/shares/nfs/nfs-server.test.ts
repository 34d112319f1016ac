import { once } from 'node:events';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { NfsServer } from './nfs-server';
import { XdrWriter } from './xdr';

const MEGABYTE = 1024 * 1024;
const words = (...numbers: number[]) =>
  numbers.reduce((writer, number) => writer.int(number), new XdrWriter()).end();
const whole = (message: Buffer) => Buffer.concat([words(0x80000000 + message.length), message]);
/** Results of steps, each with its number and status in front; the last one ends the answer. */
const results = (id: number, steps: number, last: Buffer) =>
  whole(Buffer.concat([words(id, 1, 0, 0, 0, 0, 0, 0, steps, ...Array(steps * 2).fill(0)), last]));
/** So much of it that nobody should take it all. */
const flood = (start: Buffer, part: Buffer) =>
  Readable.from([start, ...Array(64).fill(Buffer.alloc(MEGABYTE, part))]);

/** A server that answers every call in its own way. */
async function serverThat(answer: (id: number) => Buffer | Readable) {
  const sockets: Socket[] = [];
  const server = createServer((socket) => {
    sockets.push(socket);
    socket.on('error', () => {});
    socket.on('data', (call) => {
      const bytes = answer(call.readUInt32BE(4));
      if (bytes instanceof Readable) bytes.pipe(socket);
      else socket.write(bytes);
    });
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const files = new NfsServer({ host: '127.0.0.1', port: (server.address() as AddressInfo).port });
  onTestFinished(() => {
    files.close();
    server.close();
  });
  return { files, sent: () => sockets.reduce((sum, { bytesWritten }) => sum + bytesWritten, 0) };
}

test.each<[answer: string, (id: number) => Buffer | Readable]>([
  ['an empty message', () => whole(Buffer.alloc(0))],
  ['a message that breaks off', (id) => whole(words(id, 1, 0))],
  ['what nobody has asked for', (id) => results(id + 1, 3, words(0, 0))],
  ['more attributes than fit', (id) => results(id, 3, words(0xffffffff))],
  ['a message of 2 GB', () => flood(words(0xffffffff), words(0))],
  ['a message without a last piece', () => flood(words(100_000), Buffer.alloc(1))],
])('a server that answers with %s is not understood', async (_, answer) => {
  const { files, sent } = await serverThat(answer);
  await expect(files.find('/a')).rejects.toMatchObject({ code: 'unreachable' });
  expect(sent()).toBeLessThan(32 * MEGABYTE);
});

test('a server gives no more of a file than it is asked for', async () => {
  const { files } = await serverThat((id) =>
    results(id, 2, new XdrWriter().int(0).bytes(Buffer.from('film, and more')).end()),
  );
  const film = await files.read('/', { start: 0, end: 3 });
  await expect(buffer(film)).rejects.toMatchObject({ code: 'unreachable' });
});
