import { AppUserIdManager, isDriveType } from '../app/app-user-id-manager';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import type { ScraperMediaHelper } from '../scanner/scraper-media-helper';
import type { ScraperMusicHelper } from '../scanner/scraper-music-helper';
import type { Place } from './source-work';

export interface UntoldFindsServices {
  readonly repository: Pick<DatabaseRepository, 'getUnlistedMedia' | 'getUnlistedMusic'>;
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
  // Older files may belong to the account that was logged in before.
  const owner = isDriveType(type) ? await AppUserIdManager.getDriveOwner(type) : null;
  const since = owner?.since ?? 0;
  try {
    await tellAll(
      signal,
      (after) => repository.getUnlistedMedia({ source, since, after }),
      (films) =>
        media.report(
          films.map(({ path }) => path),
          source,
          { signal },
        ),
    );
    await tellAll(
      signal,
      (after) => repository.getUnlistedMusic({ source, since, after }),
      (songs) => music.report(songs, source),
    );
  } catch (error) {
    if (!signal.aborted) console.log(`Untold finds of ${type}: ${errorText(error)}`);
  }
}

/** A few at a time, until the server takes no more. */
async function tellAll<Row extends { readonly path: string }>(
  signal: AbortSignal,
  next: (after: string) => Promise<readonly Row[]>,
  tell: (rows: readonly Row[]) => Promise<boolean>,
): Promise<void> {
  let rows = await next('');
  while (rows.length > 0 && !signal.aborted && (await tell(rows))) {
    rows = await next(rows.at(-1)!.path);
  }
}
