/*
 * Checks that `NfsServer` repeats a request that was answered with "busy", against a small TCP
 * server that plays back a list of statuses.
 */
import { type AddressInfo, createServer } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { NfsServer } from './nfs-server';
import { XdrWriter } from './xdr';

const BUSY = 10008;

/** Answers each request with the next status; a success tells of one file without any attributes. */
async function startServer(statuses: number[]): Promise<number> {
  const server = createServer((socket) => {
    socket.on('data', (request) => {
      // Once the list is used up the status is 0: with two busy entries, the third request
      // succeeds.
      const status = statuses.shift() ?? 0;
      // Bytes 4 to 7 are the request's id, behind the length; the answer repeats it so that the
      // client can match the two.
      const head = new XdrWriter().raw(request.subarray(4, 8)).int(1).int(0).int(0).int(0).int(0);
      const result = (code: number) => new XdrWriter().int(code).int(0).end();
      const success = [new XdrWriter().text('').int(3).end(), result(24), result(15), result(9)];
      const attributes = new XdrWriter().int(0).int(0).end();
      const body = status === 0 ? [...success, attributes] : [];
      const answer = Buffer.concat([head.int(status).end(), ...body]);
      // The highest bit marks the last fragment; the other bits hold the length.
      socket.write(Buffer.concat([new XdrWriter().int(0x80000000 + answer.length).end(), answer]));
    });
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  return (server.address() as AddressInfo).port;
}

test('a server that is busy for a moment is asked again', async () => {
  const server = new NfsServer({ host: '127.0.0.1', port: await startServer([BUSY, BUSY]) });
  onTestFinished(() => server.close());
  expect(await server.find('/a.mkv')).toMatchObject({ name: 'a.mkv' });
});
