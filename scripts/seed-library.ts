import { join } from 'node:path';
import { openAppDatabase } from '../src/database/open-app-database';
import {
  type LibrarySize,
  madeUpLibrary,
  storeLibrary,
} from '../src/database/testing/made-up-library';
import type { Host } from '../src/host/host';
import { pictureAddress } from '../standins/backend/titles/records';
import { Titles } from '../standins/backend/titles/titles';
import { Store } from '../standins/frame/store';

/**
 * Stores a made-up library on the phone. `standinsFolder` is where the stand-ins keep their things:
 * they remember the invented titles and draw their pictures at `picturesAddress`.
 */
export async function seedLibrary(
  phone: Pick<Host, 'database' | 'secrets'>,
  size: LibrarySize,
  { standinsFolder, picturesAddress }: { standinsFolder: string; picturesAddress: string },
): Promise<void> {
  const store = new Store(join(standinsFolder, 'standins.db'));
  const titles = new Titles(store);
  const library = madeUpLibrary(size, { titles });
  for (const row of library.media) {
    if (row.posterPath) row.posterSrc = pictureAddress(picturesAddress, row.posterPath);
    if (row.backdropPath) {
      row.backdropSrc = pictureAddress(picturesAddress, row.backdropPath, 'w1280');
    }
  }
  // Makes the stand-ins remember the titles that were invented here.
  titles.recognise([]);
  store.close();
  await storeLibrary(await openAppDatabase(phone), library);
}
