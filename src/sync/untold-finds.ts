import { AppUserIdManager, isDriveType } from '../app/app-user-id-manager';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import { dataOwner } from '../database/user/data-owner';
import type { ScraperMediaHelper } from '../scanner/scraper-media-helper';
import type { ScraperMusicHelper } from '../scanner/scraper-music-helper';
import type { Place } from './source-work';

export interface UntoldFindsServices {
  readonly repository: Pick<
    DatabaseRepository,
    'getUntoldMedia' | 'noteToldMedia' | 'getUntoldMusic' | 'noteToldMusic'
  >;
  readonly media: Pick<ScraperMediaHelper, 'report'>;
  readonly music: Pick<ScraperMusicHelper, 'report'>;
}

/**
 * Scans tell the account's server what they find. What it did not take then, or did not hear because the
 * app was closed, would never come to the user's other devices: it is told here, right after the server's
 * lists were read to their end. Never fails; the next start goes on.
 */
export async function tellUntoldFinds(
  { repository, media, music }: UntoldFindsServices,
  { type, connectionId }: Place,
  signal: AbortSignal,
): Promise<void> {
  const source = { scraperType: type, connectionId: isDriveType(type) ? null : connectionId };
  try {
    // They are the owner's, and this may be the account of somebody else.
    if ((await dataOwner.key()) === null) return;
    // Older files may belong to the account that was logged in before.
    const owner = isDriveType(type) ? await AppUserIdManager.getDriveOwner(type) : null;
    const since = owner?.since ?? 0;
    const pathsOf = (rows: readonly { path: string }[]) => rows.map(({ path }) => path);

    let films = await repository.getUntoldMedia(source, since);
    while (films.length > 0 && (await media.report(pathsOf(films), source, { signal }))) {
      await repository.noteToldMedia(pathsOf(films));
      films = await repository.getUntoldMedia(source, since);
    }
    let songs = await repository.getUntoldMusic(source, since);
    while (songs.length > 0 && !signal.aborted && (await music.report(songs, source))) {
      await repository.noteToldMusic(pathsOf(songs));
      songs = await repository.getUntoldMusic(source, since);
    }
  } catch (error) {
    if (!signal.aborted) console.log(`Untold finds of ${type}: ${errorText(error)}`);
  }
}
