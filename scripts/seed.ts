import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { hostSettings } from '../host/settings';
import { startHost } from '../host/start-host';
import { connectTo } from '../host/test-place';
import { seedLibrary } from './seed-library';

/**
 * Fills the database of `npm start` with a made-up library. Stop the app first:
 *
 *     npm run seed                    2,000 videos and 1,000 songs
 *     npm run seed -- 50000 50000     as many as you like
 */
const [videos = 2000, songs = 1000] = process.argv.slice(2).map(Number);
if (![videos, songs].every((count) => Number.isSafeInteger(count) && count >= 0)) {
  console.error('Usage: npm run seed -- [videos] [songs]');
  process.exit(1);
}
const root = fileURLToPath(new URL('..', import.meta.url));
const dataFolder = resolve(process.env.DATA || join(root, 'data/phone'));
const storageFolder = resolve(process.env.STORAGE || join(root, 'data/storage'));
mkdirSync(dataFolder, { recursive: true });

const { server } = await startHost({
  port: 0,
  dataFolder,
  storageFolder,
  settings: hostSettings(),
  page: (_request, response) => response.end(),
});
const host = await connectTo(server);
await seedLibrary(
  host,
  { videos, songs },
  {
    standinsFolder: join(dataFolder, 'standins'),
    // The media API's stand-in listens two ports after the app.
    picturesAddress: `http://127.0.0.1:${Number(process.env.PORT || 4180) + 2}`,
  },
);
host.close();
await server.close();
console.log(`Stored ${videos} videos and ${songs} songs in ${join(dataFolder, 'app_database.db')}`);
