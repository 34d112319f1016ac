import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { hostSettings } from '../host/settings';
import { startHost } from '../host/start-host';
import { connectTo } from '../host/test-place';
import { openAppDatabase } from '../src/database/open-app-database';
import { madeUpLibrary, storeLibrary } from '../src/database/testing/made-up-library';
import { Titles } from '../standins/backend/titles/titles';
import { Store } from '../standins/frame/store';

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

const store = new Store(join(dataFolder, 'standins/standins.db'));
const { server } = await startHost({
  port: 0,
  dataFolder,
  storageFolder,
  settings: hostSettings(),
  page: (_request, response) => response.end(),
});
const host = await connectTo(server);
const titles = new Titles(store);
const library = madeUpLibrary({ videos, songs }, { titles });
// Makes the stand-ins remember the titles that were invented here.
titles.recognise([]);
await storeLibrary(await openAppDatabase(host), library);
host.close();
await server.close();
store.close();
console.log(`Stored ${videos} videos and ${songs} songs in ${join(dataFolder, 'app_database.db')}`);
