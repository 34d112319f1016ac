/*
 * Checks how `Exports` finds a server's exports and tells a path missing inside one from a path
 * outside them all. Most cases run on a made-up tree that maps folders to file system ids,
 * together with a function that plays the server's own list of exports. The last test asks a small
 * TCP server for that list over the wire.
 */
import { createServer } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { HostError } from '../../../src/host/host';
import { namesOf, pathOf } from '../share-server';
import { Exports } from './exports';
import { askForExports } from './mount-service';
import { getFileSystem, type Operation } from './operations';
import { XdrReader, XdrWriter } from './xdr';

/** Folders with the file system of each; "none" is one in which only exports hang. */
function exportsOf(folders: Record<string, string>, told: () => Promise<string[]>): Exports {
  const there = Object.keys(folders);
  const tree = {
    async ask<Result>(names: readonly string[], what: Operation<Result>): Promise<Result> {
      const id = folders[pathOf(names)];
      if (id === undefined) throw new HostError('missing', 'not there');
      // Operations are told apart by identity: the one for the file system gets the folder's id,
      // any other an empty buffer, which just says that the folder is there.
      const answer = (what as Operation<unknown>) === getFileSystem;
      return (answer ? { id, hasRoom: id !== 'none' } : Buffer.alloc(0)) as Result;
    },
    async list(folder: string) {
      // Direct children only: "/volume1/films" is listed in "/volume1", not in "/". The root is
      // left out because it would count as its own child.
      const inside = there.filter(
        (path) => path !== '/' && pathOf(namesOf(path).slice(0, -1)) === folder,
      );
      const about = { isDirectory: true, size: 0, modifiedAt: 0 };
      return inside.map((path) => ({ name: namesOf(path).at(-1)!, path, ...about }));
    },
  };
  return new Exports(tree, told);
}

/**
 * A server that does not tell its exports, so they must be found by looking through the folders.
 */
const silent = async () => {
  throw new HostError('unreachable', 'no service');
};
/**
 * The id changes from "none" to "a" at "/volume1/films", which makes that the export; "new" below
 * it has the same id and is none of its own.
 */
const onWay = { '/': 'none', '/volume1': 'none', '/volume1/films': 'a', '/volume1/films/new': 'a' };
/** The way to the exports lies on the server's own disk, and they need not be disks themselves. */
const onDisk = { '/': 'root', '/volume1': 'a', '/volume1/films': 'a', '/volume1/films/new': 'a' };

// For paths in `away`, `hold` must give false, as no export contains them; for those in `gone` it
// must give true, as the export is there and just the file or folder is missing.
test.each<[server: string, exports: Exports, found: string[], away: string[], gone: string[]]>([
  [
    'that shows nothing but exports',
    exportsOf({ ...onWay, '/top': 'b' }, silent),
    ['/volume1/films', '/top'],
    ['/volume1/music/a.mkv', '/other/a.mkv', '/volume1/music'],
    ['/volume1/films/a.mkv', '/volume1/films/old/a.mkv', '/top/a.mkv'],
  ],
  [
    'that shows the folders on the way, and tells its exports',
    exportsOf(onDisk, async () => ['/volume1/films', '/volume1/music']),
    ['/volume1/films'],
    ['/volume1/music/a.mkv', '/volume1/music'],
    ['/volume1/films/a.mkv', '/volume1/films/new/old/a.mkv'],
  ],
  [
    'that names its exports otherwise than it shows them',
    exportsOf({ '/': 'a', '/films': 'a' }, async () => ['/srv', '/srv/films']),
    ['/films'],
    ['/music/a.mkv'],
    ['/films/a.mkv'],
  ],
])(
  'a server %s: its exports, and what is missing in them',
  async (_, exports, found, away, gone) => {
    expect(await exports.find()).toEqual(found);
    for (const path of away)
      expect([path, await exports.hold(namesOf(path))]).toEqual([path, false]);
    for (const path of gone)
      expect([path, await exports.hold(namesOf(path))]).toEqual([path, true]);
  },
);

test('a server without any export is no reason to ask for ever', async () => {
  // Not even the root exists in this tree, so the error from `ask` must come through instead of a
  // true or false.
  await expect(exportsOf({}, silent).hold(['films', 'a.mkv'])).rejects.toThrow('not there');
});

test('the service of a server tells its exports, where there is one', async () => {
  let port = 0;
  // A 1 goes before each entry and a 0 ends a list. The first export carries a nested list with
  // one group, the second an empty one.
  const exports = new XdrWriter().int(1).text('/volume1/影视').int(1).text('10.0.0.0/8').int(0);
  const exportsAnswer = exports.int(1).text('/b').int(0).int(0).end();
  const server = createServer((socket) =>
    socket.on('data', (bytes) => {
      // Each call of `int` moves the shared reader on by one number: length mark, id, message
      // type, protocol version, program.
      const [, id, , , program] = Array.from(
        { length: 5 },
        XdrReader.prototype.int,
        new XdrReader(bytes),
      );
      // One server plays both services: program 100000 tells the port of the other, which here is
      // the same port.
      const result = program === 100_000 ? new XdrWriter().int(port).end() : exportsAnswer;
      const answer = new XdrWriter().int(id!).int(1).int(0).int(0).int(0).int(0).raw(result).end();
      socket.write(
        new XdrWriter()
          .int(0x80000000 + answer.length)
          .raw(answer)
          .end(),
      );
    }),
  );
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  const { port: open } = server.address() as { port: number };
  // Port 0 means that the service is not registered, which gives an empty list and no error.
  expect(await askForExports('127.0.0.1', open)).toEqual([]);
  port = open;
  expect(await askForExports('127.0.0.1', open)).toEqual(['/volume1/影视', '/b']);
});
